import { requireOptionalNativeModule } from 'expo';

/**
 * Whether the installed package has a native library, by the name of its module. Ask before the first use:
 * a library closes the app when it finds its module missing, and no `catch` keeps it open.
 */
export const hasLibrary = (module: string): boolean => requireOptionalNativeModule(module) !== null;

/**
 * A library that is read when something of it is first used. Where the installed package lacks one of its
 * modules, that throws, and the error can be caught.
 */
export const nativeLibrary = <T extends object>(modules: string[], load: () => T): T =>
  new Proxy({} as T, {
    get(_, member) {
      const missing = modules.find((module) => !hasLibrary(module));
      if (missing) throw new Error(`This version of the app has no ${missing}.`);
      return Reflect.get(load(), member) as unknown;
    },
  });

/** Waits for a library's answer, but not for ever: some phones never give one. */
export const answerWithin = <T>(limitMs: number, answer: Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The phone does not answer.')), limitMs);
    answer.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
