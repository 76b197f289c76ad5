import { keyValue } from './keyValue.web';

const keyOf = (path: string): string => `file:${path}`;

export const files = {
  makeFolder: async (_path: string): Promise<void> => {},
  read: (path: string): Promise<string | null> => keyValue.get(keyOf(path)),
  write: (path: string, text: string): Promise<void> => keyValue.set(keyOf(path), text),
  remove: (path: string): Promise<void> => keyValue.remove(keyOf(path)),
};
