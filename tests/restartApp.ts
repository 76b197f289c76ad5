import type * as KeyValue from '../src/platform/keyValue';
import type * as SecureStore from '../src/platform/secureStore';

/**
 * Closes the app and opens it again: `load` requires new copies of the modules that the test continues with. Only
 * the phone's storage stays as it was, including the sign-in.
 */
export function restartApp<App>(load: () => App): App {
  const disk = {
    keyValue: jest.requireActual<typeof KeyValue>('../src/platform/keyValue'),
    secureStore: jest.requireActual<typeof SecureStore>('../src/platform/secureStore'),
  };
  let app: App | undefined;
  jest.isolateModules(() => {
    jest.doMock('../src/platform/keyValue', () => disk.keyValue);
    jest.doMock('../src/platform/secureStore', () => disk.secureStore);
    app = load();
  });
  return app!;
}
