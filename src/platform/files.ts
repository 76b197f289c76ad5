import * as Files from 'expo-file-system/legacy';
import { answerWithin } from './nativeLibrary';

/** The app's own folder; the cache folder where a platform offers no documents. Ends in a slash. */
const HOME = Files.documentDirectory ?? Files.cacheDirectory ?? '';

/** Whoever wants to play a tone does not wait for ever. */
const LOOK_MS = 1000;

/** A slow phone takes some seconds for a long video. */
const COPY_MS = 30_000;

/** Characters written at once. */
const AT_ONCE = 100_000;

/** Text files by path below the app's own folder. */
export const files = {
  async makeFolder(path: string): Promise<void> {
    await Files.makeDirectoryAsync(HOME + path, { intermediates: true });
  },

  /** The text, perhaps in pieces. Null when there is no such file; throws when it cannot be read. */
  async read(path: string): Promise<string[] | null> {
    const info = await Files.getInfoAsync(HOME + path);
    return info.exists ? [await Files.readAsStringAsync(HOME + path)] : null;
  },

  /**
   * Written beside and moved over, so that a killed app leaves the old text or the new one. Wait for
   * one write of a file before the next. A long text comes in pieces, for a phone stops while it hands one over.
   */
  async write(path: string, text: string | readonly string[]): Promise<void> {
    const beside = `${HOME}${path}.part`;
    let waiting = '';
    let append = false;
    for (const piece of [text].flat()) {
      waiting += piece;
      if (waiting.length < AT_ONCE) continue;
      await Files.writeAsStringAsync(beside, waiting, { append });
      waiting = '';
      append = true;
    }
    if (waiting || !append) await Files.writeAsStringAsync(beside, waiting, { append });
    await Files.moveAsync({ from: beside, to: HOME + path });
  },

  /** Copies a file from elsewhere on the phone, and answers where it is now. */
  async keep(address: string, path: string): Promise<string> {
    if (address !== HOME + path)
      await answerWithin(COPY_MS, Files.copyAsync({ from: address, to: HOME + path }));
    return HOME + path;
  },

  /** The address of a file for other services of the phone; null when there is none. */
  async address(path: string): Promise<string | null> {
    const info = await answerWithin(LOOK_MS, Files.getInfoAsync(HOME + path));
    return info.exists ? info.uri : null;
  },

  /** Fetches a file and answers the status. What is there is replaced only by a whole new one, of status 200. */
  async download(url: string, path: string): Promise<number> {
    const beside = `${HOME}${path}.part`;
    // The plain `downloadAsync` never answers when the line drops midway.
    const { status = 0 } = (await Files.createDownloadResumable(url, beside).downloadAsync()) ?? {};
    if (status === 200) await Files.moveAsync({ from: beside, to: HOME + path });
    else await Files.deleteAsync(beside, { idempotent: true });
    return status;
  },

  /** Removes from a folder what was last written so long ago. */
  async removeOld(folder: string, ageMs: number): Promise<void> {
    for (const name of await Files.readDirectoryAsync(HOME + folder)) {
      const address = `${HOME}${folder}/${name}`;
      const info = await Files.getInfoAsync(address);
      const isOld = info.exists && 1000 * info.modificationTime <= Date.now() - ageMs;
      if (isOld) await Files.deleteAsync(address, { idempotent: true });
    }
  },

  async remove(path: string): Promise<void> {
    await Files.deleteAsync(HOME + path, { idempotent: true });
  },
};
