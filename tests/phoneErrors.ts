/** What a phone's `fetch` says of a failure. Before the answer has begun it puts two words of its own in front. */
const words = (failure: string, isAnswering: boolean): Error =>
  new Error(isAnswering ? failure : `fetch failed: ${failure}`);

export const lostLine = (isAnswering = false): Error =>
  words('java.net.SocketException: Connection reset', isAnswering);

/** The app itself waits no longer. */
export const givenUp = (isAnswering = false): Error => words('Fetch request has been canceled', isAnswering);
