/** An error of `fetch` as a phone reports it. Before the response has begun, it starts with "fetch failed". */
const words = (failure: string, isAnswering: boolean): Error =>
  new Error(isAnswering ? failure : `fetch failed: ${failure}`);

export const connectionLostError = (isAnswering = false): Error =>
  words('java.net.SocketException: Connection reset', isAnswering);

/** The app itself has cancelled the request. */
export const requestCancelledError = (isAnswering = false): Error =>
  words('Fetch request has been canceled', isAnswering);
