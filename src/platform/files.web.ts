import { browserStore, hasIndexedDb, resultOfRequest } from './browserStore';

const memory = new Map<string, string[]>();
const inStore = browserStore('kvr-files');
const piecesOf = (path: string): IDBKeyRange => IDBKeyRange.bound([path], [path, []]);

/** Texts are written and read in pieces, because one long text at once would freeze the page. */
export const files = {
  makeFolder: async (_path: string): Promise<void> => {},
  async read(path: string): Promise<string[] | null> {
    if (!hasIndexedDb) return memory.get(path) ?? null;
    return inStore('readonly', async (store) => {
      const count = await resultOfRequest(store.count(piecesOf(path)));
      const pieces: string[] = [];
      for (let nth = 0; nth < count; nth++)
        pieces.push(await resultOfRequest(store.get([path, nth]) as IDBRequest<string>));
      return count ? pieces : null;
    });
  },
  async write(path: string, text: string | readonly string[]): Promise<void> {
    const pieces = [text].flat();
    if (!hasIndexedDb) memory.set(path, pieces);
    else
      await inStore('readwrite', async (store) => {
        await resultOfRequest(store.delete(piecesOf(path)));
        for (const [nth, piece] of pieces.entries()) await resultOfRequest(store.put(piece, [path, nth]));
      });
  },
  /** Files that are picked in a browser are gone with the page, so there is nothing to copy. */
  keep: async (address: string, _path: string): Promise<string> => address,
  /** `download` only stores the URL: a browser plays the sound from there. */
  address: async (path: string): Promise<string | null> => (await files.read(path))?.join('') ?? null,
  async download(url: string, path: string): Promise<number> {
    const { status } = await fetch(url);
    if (status === 200) await files.write(path, url);
    return status;
  },
  /** Unnecessary in a browser: a demo shop does not run long enough. */
  removeOld: async (_folder: string, _ageMs: number): Promise<void> => {},
  async remove(path: string): Promise<void> {
    if (!hasIndexedDb) memory.delete(path);
    else await inStore('readwrite', (store) => resultOfRequest(store.delete(piecesOf(path))));
  },
};
