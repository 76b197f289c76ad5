import type { BackOffice } from '../backoffice/server.ts';

declare global {
  /** The demo back office that belongs to this test file. */
  var office: BackOffice;
  var nodeFetch: typeof fetch;
}

Object.defineProperty(globalThis, 'fetch', {
  value: globalThis.nodeFetch,
  writable: true,
  configurable: true,
});

beforeEach(() => globalThis.office.reset());
