import * as Files from 'expo-file-system/legacy';
import { withNativeTimeout } from './nativeLibrary';

/** The app's own folder, with a slash at the end. On a platform without such a folder, it is the cache folder. */
const HOME = Files.documentDirectory ?? Files.cacheDirectory ?? '';

/** Short, because a ringtone must not wait long for its file. */
const LOOKUP_TIMEOUT_MS = 1000;

/** A slow phone takes some seconds for a long video. */
const COPY_TIMEOUT_MS = 30_000;

/** Characters per write. */
const CHUNK_LENGTH = 100_000;

/** Text files by path below the app's own folder. */
export const files = {
  async makeFolder(path: string): Promise<void> {
    await Files.makeDirectoryAsync(HOME + path, { intermediates: true });
  },

  /** Returns the text, perhaps in pieces. Null when there is no such file; throws when it cannot be read. */
  async read(path: string): Promise<string[] | null> {
    const info = await Files.getInfoAsync(HOME + path);
    return info.exists ? [await Files.readAsStringAsync(HOME + path)] : null;
  },

  /**
   * Writes a second file and moves it over the first, so that an app that is killed leaves either the old text or
   * the new one. Wait for each write before the next one to the same file. Pass a long text in pieces, because the
   * app would freeze while it hands the whole text over to native code.
   */
  async write(path: string, text: string | readonly string[]): Promise<void> {
    const partial = `${HOME}${path}.part`;
    let waiting = '';
    let append = false;
    for (const piece of [text].flat()) {
      waiting += piece;
      if (waiting.length < CHUNK_LENGTH) continue;
      await Files.writeAsStringAsync(partial, waiting, { append });
      waiting = '';
      append = true;
    }
    if (waiting || !append) await Files.writeAsStringAsync(partial, waiting, { append });
    await Files.moveAsync({ from: partial, to: HOME + path });
  },

  /** Copies a file from elsewhere on the phone and returns its new URI. */
  async keep(address: string, path: string): Promise<string> {
    if (address !== HOME + path)
      await withNativeTimeout(COPY_TIMEOUT_MS, Files.copyAsync({ from: address, to: HOME + path }));
    return HOME + path;
  },

  /** The URI of a file, for other services of the phone; null when there is no such file. */
  async address(path: string): Promise<string | null> {
    const info = await withNativeTimeout(LOOKUP_TIMEOUT_MS, Files.getInfoAsync(HOME + path));
    return info.exists ? info.uri : null;
  },

  /**
   * Downloads a file and returns the HTTP status. An existing file is replaced only by a complete one with status
   * 200.
   */
  async download(url: string, path: string): Promise<number> {
    const partial = `${HOME}${path}.part`;
    // The simpler `Files.downloadAsync` never ends when the connection breaks during a download.
    const { status = 0 } = (await Files.createDownloadResumable(url, partial).downloadAsync()) ?? {};
    if (status === 200) await Files.moveAsync({ from: partial, to: HOME + path });
    else await Files.deleteAsync(partial, { idempotent: true });
    return status;
  },

  /** Deletes the files of a folder that are at least `ageMs` old. */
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
