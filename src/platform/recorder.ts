import * as Files from 'expo-file-system/legacy';
import { withNativeTimeout } from './nativeLibrary';
import { Audio } from './shortSound';

const VOICE_FORMAT = {
  extension: '.mp4',
  outputFormat: 'mpeg4',
  audioEncoder: 'aac',
  sampleRate: 44_100,
  numberOfChannels: 1,
  bitRate: 64_000,
} as const;

/** A microphone that needs longer is in use by another app. */
const TIMEOUT_MS = 8000;

export type Recording = {
  /** Stops recording and returns the URI of the file; null when nothing was recorded. */
  end(): Promise<string | null>;
  /** Stops recording and deletes the file. */
  drop(): void;
};

const FOLDER = `${Files.cacheDirectory}Audio/`;
const KEPT_MS = 7 * 86_400_000;

/** Deletes recordings that are older than a week, sent or not. Each file is named after the time of its start. */
async function removeOld(): Promise<void> {
  const names = await Files.readDirectoryAsync(FOLDER);
  const old = names.filter((name) => parseInt(name, 10) < Date.now() - KEPT_MS);
  await Promise.all(old.map((name) => Files.deleteAsync(FOLDER + name, { idempotent: true })));
}

/** Records voice notes. A recording pauses while the app is in the background. */
export const recorder = {
  /** Asks for the permission, unless it has been given already. */
  requestPermission: async (): Promise<boolean> => (await Audio.requestRecordingPermissionsAsync()).granted,

  async start(): Promise<Recording> {
    removeOld().catch(() => {});
    const audioRecorder = new Audio.AudioModule.AudioRecorder({
      ...VOICE_FORMAT,
      fileName: String(Date.now()),
    });
    const stop = async (): Promise<string | undefined> => {
      try {
        // `uri` is set even when no file could be written, so the result of `stop` counts.
        const answer: unknown = await withNativeTimeout(TIMEOUT_MS, audioRecorder.stop());
        return (answer as { url?: string } | null)?.url;
      } finally {
        audioRecorder.release();
      }
    };
    try {
      await withNativeTimeout(TIMEOUT_MS, audioRecorder.prepareToRecordAsync());
      audioRecorder.record();
    } catch (error) {
      audioRecorder.release();
      throw error;
    }
    const drop = async (): Promise<void> => {
      const uri = await stop();
      if (uri) await Files.deleteAsync(uri, { idempotent: true });
    };
    return { end: async () => (await stop()) ?? null, drop: () => void drop().catch(() => {}) };
  },
};
