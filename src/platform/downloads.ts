import * as Files from 'expo-file-system/legacy';

/** A fetched file, which the phone may clear away at any time. The answer's HTTP status says whether it is the wanted one. */
export type Fetched = { status: number; uri: string; type?: string };

const KEPT = `${Files.documentDirectory}downloads/`;

const INLINE = /^data:([^;,]*)[^,]*;base64,/;

let count = 0;
let lastKept: Promise<unknown> = Promise.resolve();

/** In the address of a file "%2F" is a slash: a name must not lead out of its folder. */
const pathIn = (folder: string, name: string): string => folder + encodeURIComponent(name);

async function bring(url: string, uri: string, headers: Record<string, string>): Promise<Fetched> {
  if (url.startsWith('file:')) {
    await Files.copyAsync({ from: url, to: uri });
    return { status: 200, uri };
  }
  const [beginning, type] = INLINE.exec(url) ?? [];
  if (beginning) {
    await Files.writeAsStringAsync(uri, url.slice(beginning.length), { encoding: 'base64' });
    return { status: 200, uri, type };
  }
  // The plain `downloadAsync` never answers when the line drops midway.
  const answer = await Files.createDownloadResumable(url, uri, { headers }).downloadAsync();
  const told = Object.entries(answer?.headers ?? {});
  const contentType = told.find(([name]) => name.toLowerCase() === 'content-type')?.[1];
  return { status: answer?.status ?? 0, uri, type: contentType?.split(';')[0] };
}

async function freeName(stem: string, ending: string, nth = 1): Promise<string> {
  const name = nth > 1 ? `${stem} (${nth})${ending}` : stem + ending;
  const { exists } = await Files.getInfoAsync(pathIn(KEPT, name));
  return exists ? freeName(stem, ending, nth + 1) : name;
}

export const downloads = {
  /** Fetches from the web, from the phone or out of the address itself. */
  async fetch(url: string, name: string, headers: Record<string, string> = {}): Promise<Fetched> {
    const folder = `${Files.cacheDirectory}downloads/${Date.now()}-${++count}/`;
    await Files.makeDirectoryAsync(folder, { intermediates: true });
    return bring(url, pathIn(folder, name), headers).catch(async (error) => {
      await Files.deleteAsync(folder, { idempotent: true });
      throw error;
    });
  },

  /** Gives a fetched file a place of its own beside all kept before. Answers where, in words for people. */
  keep(uri: string, name: string): Promise<string> {
    // One after the other, or two could find the same name free.
    const kept = lastKept.then(async () => {
      await Files.makeDirectoryAsync(KEPT, { intermediates: true });
      const [, stem = name, ending = ''] = /^(.+?)(\.\w+)?$/.exec(name) ?? [];
      const free = await freeName(stem, ending);
      await Files.moveAsync({ from: uri, to: pathIn(KEPT, free) });
      return `downloads/${free}`;
    });
    lastKept = kept.catch(() => {});
    return kept;
  },

  async drop(uri: string): Promise<void> {
    await Files.deleteAsync(uri, { idempotent: true });
  },
};
