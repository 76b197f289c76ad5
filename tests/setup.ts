// The settings alone: most test files draw nothing and need not load the rest.
import { configure } from '@testing-library/react-native/dist/config';
import type { BackOffice } from '../backoffice/server.ts';
import { givenUp, lostLine } from './phoneErrors';

declare global {
  /** The demo back office that belongs to this test file. */
  var office: BackOffice;
  var nodeFetch: typeof fetch;
}

const asOnPhone =
  (isAnswering: boolean) =>
  (error: Error): never => {
    throw error.name === 'AbortError' ? givenUp(isAnswering) : lostLine(isAnswering);
  };

/** Node's own `fetch`, failing in the words of a phone. */
const phoneFetch: typeof fetch = async (...request) => {
  const response = await globalThis.nodeFetch(...request).catch(asOnPhone(false));
  const text = response.text.bind(response);
  response.text = () => text().catch(asOnPhone(true));
  return response;
};

Object.defineProperty(globalThis, 'fetch', {
  value: phoneFetch,
  writable: true,
  configurable: true,
});

// What a test waits for on the screen comes at once, except on a cold and busy machine.
configure({ asyncUtilTimeout: 15_000 });

beforeEach(() => globalThis.office.reset());
