import * as Files from 'expo-file-system/legacy';
import { answerWithin } from './nativeLibrary';
import { Audio } from './shortSound';

const VOICE = {
  extension: '.mp4',
  outputFormat: 'mpeg4',
  audioEncoder: 'aac',
  sampleRate: 44_100,
  numberOfChannels: 1,
  bitRate: 64_000,
} as const;

/** A microphone that takes longer is taken by somebody else. */
const LIMIT_MS = 8000;

export type Recording = {
  /** Frees the microphone and answers the file's address; null when nothing was recorded. */
  end(): Promise<string | null>;
  /** Frees the microphone and keeps nothing. */
  drop(): void;
};

const FOLDER = `${Files.cacheDirectory}Audio/`;
const KEPT_MS = 7 * 86_400_000;

/** What was sent long ago, and what nobody sent at all. Each file is named after its moment. */
async function removeOld(): Promise<void> {
  const names = await Files.readDirectoryAsync(FOLDER);
  const old = names.filter((name) => parseInt(name, 10) < Date.now() - KEPT_MS);
  await Promise.all(old.map((name) => Files.deleteAsync(FOLDER + name, { idempotent: true })));
}

/** Records voice notes. While the app is not in front, a recording pauses by itself. */
export const recorder = {
  /** Asks the person, where the phone has not been told yet. */
  mayRecord: async (): Promise<boolean> => (await Audio.requestRecordingPermissionsAsync()).granted,

  async start(): Promise<Recording> {
    removeOld().catch(() => {});
    const one = new Audio.AudioModule.AudioRecorder({ ...VOICE, fileName: String(Date.now()) });
    const stop = async (): Promise<string | undefined> => {
      try {
        // Its `uri` names a file also when none could be written; its answer does not.
        const answer: unknown = await answerWithin(LIMIT_MS, one.stop());
        return (answer as { url?: string } | null)?.url;
      } finally {
        one.release();
      }
    };
    try {
      await answerWithin(LIMIT_MS, one.prepareToRecordAsync());
      one.record();
    } catch (error) {
      one.release();
      throw error;
    }
    const drop = async (): Promise<void> => {
      const uri = await stop();
      if (uri) await Files.deleteAsync(uri, { idempotent: true });
    };
    return { end: async () => (await stop()) ?? null, drop: () => void drop().catch(() => {}) };
  },
};
