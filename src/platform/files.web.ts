import { keyValue } from './keyValue.web';

const keyOf = (path: string): string => `file:${path}`;

export const files = {
  makeFolder: async (_path: string): Promise<void> => {},
  read: (path: string): Promise<string | null> => keyValue.get(keyOf(path)),
  write: (path: string, text: string): Promise<void> => keyValue.set(keyOf(path), text),
  /** A browser plays a sound from where it was fetched. */
  address: (path: string): Promise<string | null> => keyValue.get(keyOf(path)),
  async download(url: string, path: string): Promise<number> {
    const { status } = await fetch(url);
    if (status === 200) await keyValue.set(keyOf(path), url);
    return status;
  },
  remove: (path: string): Promise<void> => keyValue.remove(keyOf(path)),
};
