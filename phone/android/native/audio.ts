import type { App } from '../app.ts';
import { SharedObject } from './emitter.ts';

export type Microphone = {
  isAllowed: boolean;
  /** Whether a phone call or another app is using it. */
  isTaken: boolean;
  /** The recorders that are using it now. */
  open: Set<object>;
};

type RecorderOptions = { extension: string; fileName: string };

/** The sound library's players and recorders. */
export function audioModules({ device: { notifications, microphone, storage }, clock, error }: App) {
  class AudioRecorder extends SharedObject {
    private readonly uri: string;
    private isPrepared = false;
    private startedAt = 0;

    constructor({ fileName, extension }: RecorderOptions) {
      super();
      this.uri = `file:///data/user/0/app/cache/Audio/${fileName}${extension}`;
    }
    async prepareToRecordAsync(): Promise<void> {
      this.isPrepared = true;
    }
    record(): void {
      if (!this.isPrepared) return;
      if (microphone.isTaken) throw error('java.lang.RuntimeException: start failed.');
      microphone.open.add(this);
      this.startedAt = clock.now;
    }
    /**
     * As on Android, a recorder that is stopped at once has written nothing. It reports no error, but returns no
     * file.
     */
    async stop(): Promise<{ url?: string }> {
      microphone.open.delete(this);
      if (clock.now - this.startedAt < 500) return {};
      storage.files.set(this.uri, `${clock.now - this.startedAt} ms`);
      return { url: this.uri };
    }
    override release(): void {
      microphone.open.delete(this);
    }
  }
  class AudioPlayer extends SharedObject {
    play = (): void => void notifications.playing.add(this);
    pause = (): void => void notifications.playing.delete(this);
  }
  return {
    ExpoAudio: {
      setAudioModeAsync: async () => {},
      requestRecordingPermissionsAsync: async () => ({ granted: microphone.isAllowed }),
      AudioPlayer,
      AudioRecorder,
    },
  };
}
