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

beforeEach(() => globalThis.office.reset());
