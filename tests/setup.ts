// The settings alone: most test files draw nothing and need not load the rest.
import { configure } from '@testing-library/react-native/dist/config';
import type { BackOffice } from '../backoffice/server.ts';

declare global {
  /** The demo back office that belongs to this test file. */
  var office: BackOffice;
  var nodeFetch: typeof fetch;
}

/** A lost connection in the words of a phone: by these the app tells it from other failures. */
const phoneFetch: typeof fetch = (...request) =>
  globalThis.nodeFetch(...request).catch((error: Error) => {
    throw error.name === 'AbortError' ? error : new TypeError('Network request failed', { cause: error });
  });

Object.defineProperty(globalThis, 'fetch', {
  value: phoneFetch,
  writable: true,
  configurable: true,
});

// What a test waits for on the screen comes at once, except on a cold and busy machine.
configure({ asyncUtilTimeout: 15_000 });

beforeEach(() => globalThis.office.reset());
