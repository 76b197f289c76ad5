import { requireOptionalNativeModule } from 'expo';

/**
 * Whether the installed package has a native module. Ask before the first use of its library: some libraries
 * crash the app when their module is missing, which no `catch` prevents.
 */
export const hasNativeModule = (module: string): boolean => requireOptionalNativeModule(module) !== null;

/**
 * Loads a library when it is first used. Where the installed package lacks one of its native modules, that use
 * throws an error that can be caught.
 */
export const nativeLibrary = <T extends object>(modules: string[], load: () => T): T =>
  new Proxy({} as T, {
    get(_, member) {
      const missing = modules.find((module) => !hasNativeModule(module));
      if (missing) throw new Error(`This version of the app has no ${missing}.`);
      return Reflect.get(load(), member) as unknown;
    },
  });

/** Rejects when a native call takes longer than the limit, because on some phones such a call may never end. */
export const withNativeTimeout = <T>(limitMs: number, answer: Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The phone does not answer.')), limitMs);
    answer.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
