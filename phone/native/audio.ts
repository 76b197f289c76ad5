import type { App } from '../app.ts';
import { SharedObject } from './emitter.ts';

/** The phone's microphone. */
export type Microphone = {
  isAllowed: boolean;
  /** A call is going on, or another app records. */
  isTaken: boolean;
  /** Recorders that have it now. */
  open: Set<object>;
};

type RecorderOptions = { extension: string; fileName: string };

/** Players and recorders, as Android's library makes them. */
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
    /** A recorder that is stopped at once has written nothing, and says so only by naming no file. */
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
