import * as Files from 'expo-file-system/legacy';

/**
 * A downloaded file, which the phone may delete at any time. Check the HTTP status: after an error the file holds
 * the error page.
 */
export type DownloadedFile = { status: number; uri: string; type?: string };

const FOLDER = `${Files.documentDirectory}downloads/`;

const DATA_URL = /^data:([^;,]*)[^,]*;base64,/;

let count = 0;
let lastKept: Promise<unknown> = Promise.resolve();

/** Encodes the name, because "%2F" in it would otherwise count as a slash and lead to another folder. */
const pathIn = (folder: string, name: string): string => folder + encodeURIComponent(name);

async function fetchTo(url: string, uri: string, headers: Record<string, string>): Promise<DownloadedFile> {
  if (url.startsWith('file:')) {
    await Files.copyAsync({ from: url, to: uri });
    return { status: 200, uri };
  }
  const [beginning, type] = DATA_URL.exec(url) ?? [];
  if (beginning) {
    await Files.writeAsStringAsync(uri, url.slice(beginning.length), { encoding: 'base64' });
    return { status: 200, uri, type };
  }
  // The simpler `Files.downloadAsync` never ends when the connection breaks during a download.
  const answer = await Files.createDownloadResumable(url, uri, { headers }).downloadAsync();
  const responseHeaders = Object.entries(answer?.headers ?? {});
  const contentType = responseHeaders.find(([name]) => name.toLowerCase() === 'content-type')?.[1];
  return { status: answer?.status ?? 0, uri, type: contentType?.split(';')[0] };
}

async function freeName(stem: string, ending: string, nth = 1): Promise<string> {
  const name = nth > 1 ? `${stem} (${nth})${ending}` : stem + ending;
  const { exists } = await Files.getInfoAsync(pathIn(FOLDER, name));
  return exists ? freeName(stem, ending, nth + 1) : name;
}

export const downloads = {
  /** Downloads a web address, or copies a file URI or data URL. */
  async fetch(url: string, name: string, headers: Record<string, string> = {}): Promise<DownloadedFile> {
    const folder = `${Files.cacheDirectory}downloads/${Date.now()}-${++count}/`;
    await Files.makeDirectoryAsync(folder, { intermediates: true });
    return fetchTo(url, pathIn(folder, name), headers).catch(async (error) => {
      await Files.deleteAsync(folder, { idempotent: true });
      throw error;
    });
  },

  /**
   * Moves a downloaded file to the app's own folder under a name that is free. Returns the path to show to
   * people.
   */
  keep(uri: string, name: string): Promise<string> {
    // One file after the other, because two at once could choose the same free name.
    const kept = lastKept.then(async () => {
      await Files.makeDirectoryAsync(FOLDER, { intermediates: true });
      const [, stem = name, ending = ''] = /^(.+?)(\.\w+)?$/.exec(name) ?? [];
      const free = await freeName(stem, ending);
      await Files.moveAsync({ from: uri, to: pathIn(FOLDER, free) });
      return `downloads/${free}`;
    });
    lastKept = kept.catch(() => {});
    return kept;
  },

  async drop(uri: string): Promise<void> {
    await Files.deleteAsync(uri, { idempotent: true });
  },
};
