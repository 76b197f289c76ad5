import { givenUp, lostLine } from './phoneErrors';

// Answers take real time, also where a test has stopped the clock.
const realTimeout = globalThis.setTimeout;

/** Requests whose answer has not been read yet. */
let underWay = 0;

async function heard<T>(part: Promise<T>, isAnswering: boolean): Promise<T> {
  underWay++;
  try {
    return await part;
  } catch (error) {
    throw (error as Error).name === 'AbortError' ? givenUp(isAnswering) : lostLine(isAnswering);
  } finally {
    underWay--;
  }
}

/**
 * Node's own `fetch`, failing in the words of a phone. Where a test has put the clock forward, the back office's
 * goes along.
 */
export const phoneFetch: typeof fetch = async (...request) => {
  const response = await heard(globalThis.nodeFetch(...request), false);
  // As on a phone an answer is read as one text: what a browser reads in pieces would be seen by nobody here.
  const reader = response.body?.getReader.bind(response.body);
  if (reader)
    Object.defineProperty(response.body, 'getReader', {
      value: (options?: { mode: 'byob' }) => (options ? undefined : reader()),
    });
  const text = response.text.bind(response);
  response.text = () => heard(text(), true);
  const headers = new Headers(response.headers);
  headers.set('Date', new Date(Date.now()).toUTCString());
  Object.defineProperty(response, 'headers', { value: headers, configurable: true });
  return response;
};

/** Whether an answer is on its way, other than those that the back office is told to hold. */
export const isAnswerDue = (): boolean => underWay > office.faults.held;

/** Whether the app goes on by itself: it waits for an answer, or for its turn. */
export const isAtWork = (): boolean => isAnswerDue() || partsToCome.size > 0;

/** So many looks in a row at which the app has nothing to do: it may ask again because of the last answer. */
const LOOKS = 5;
const LOOK_MS = 20;

/** Waits until every answer is in and drawn, and those to what the app asks because of them. */
export async function answersIn(): Promise<void> {
  for (let calm = 0; calm < LOOKS; calm = isAtWork() ? 0 : calm + 1)
    await new Promise((resolve) => realTimeout(resolve, LOOK_MS));
}
