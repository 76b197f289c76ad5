import { connectionLostError, requestCancelledError } from './phoneErrors';

// The real timer, because responses need real time even when a test has stopped the clock.
const realTimeout = globalThis.setTimeout;

/** Number of requests whose response has not been read yet. */
let underWay = 0;

async function counted<T>(part: Promise<T>, isAnswering: boolean): Promise<T> {
  underWay++;
  try {
    return await part;
  } catch (error) {
    throw (error as Error).name === 'AbortError'
      ? requestCancelledError(isAnswering)
      : connectionLostError(isAnswering);
  } finally {
    underWay--;
  }
}

/** Node's own `fetch`, with the errors of a phone. The `Date` of a response follows the test's clock. */
export const phoneFetch: typeof fetch = async (...request) => {
  const response = await counted(globalThis.nodeFetch(...request), false);
  // Responses are read as one text, as on a phone. One that is read in pieces, as in a browser, would not be
  // counted here.
  const reader = response.body?.getReader.bind(response.body);
  if (reader)
    Object.defineProperty(response.body, 'getReader', {
      value: (options?: { mode: 'byob' }) => (options ? undefined : reader()),
    });
  const text = response.text.bind(response);
  response.text = () => counted(text(), true);
  const headers = new Headers(response.headers);
  headers.set('Date', new Date(Date.now()).toUTCString());
  Object.defineProperty(response, 'headers', { value: headers, configurable: true });
  return response;
};

/** Whether a response is still to come, except those that the back office is told to hold. */
export const isAnswerDue = (): boolean => underWay > office.faults.held;

/** Whether the app is still busy: it waits for a response, or for a timer without a delay. */
export const isAppBusy = (): boolean => isAnswerDue() || partsToCome.size > 0;

/**
 * Number of times in a row that the app must be idle, because it may send another request after the last
 * response.
 */
const IDLE_CHECKS = 5;
const CHECK_EVERY_MS = 20;

/** Waits until all responses have arrived and are rendered, including those to requests that follow from them. */
export async function waitForAnswers(): Promise<void> {
  for (let idleChecks = 0; idleChecks < IDLE_CHECKS; idleChecks = isAppBusy() ? 0 : idleChecks + 1)
    await new Promise((resolve) => realTimeout(resolve, CHECK_EVERY_MS));
}
