import { Audio } from './shortSound';

/** Times in seconds, 0 while they are not known. */
export type AudioStatus = { playing: boolean; buffering: boolean; time: number; duration: number };

export type AudioPlayer = {
  /** Starts from the beginning if the sound had ended. */
  play(): void;
  pause(): void;
  seek(seconds: number): void;
  /** Playback rate from 0.1 to 2; 1 is normal. */
  setSpeed(speed: number): void;
  /** Stops the sound and frees the player. */
  release(): void;
};

const STATUS_EVERY_MS = 250;

/**
 * Loads a sound and reports its status. Several sounds may play at once. One that fails stays silent, and the
 * next `play` loads it again, because the connection may be back.
 */
export function audioPlayer(url: string, onStatus: (status: AudioStatus) => void): AudioPlayer {
  let hasEnded = false;
  let hasFailed = false;

  function createPlayer() {
    const player = Audio.createAudioPlayer(url || null, { updateInterval: STATUS_EVERY_MS });
    player.addListener('playbackStatusUpdate', (status) => {
      hasFailed ||= !!status.error;
      hasEnded ||= status.didJustFinish;
      // Otherwise the native player still counts as playing at the end, and would continue after the next `seek`.
      if (status.didJustFinish) player.pause();
      const { playing, isBuffering, currentTime, duration } = status;
      onStatus({ playing, buffering: isBuffering, time: currentTime, duration });
    });
    return player;
  }

  /** Ignores errors: the library may be missing, or the system may have closed the player. */
  const ignoringErrors = <T>(act: () => T): T | undefined => {
    try {
      return act();
    } catch {
      return undefined;
    }
  };

  const player = ignoringErrors(createPlayer);
  const seek = (seconds: number): void => {
    hasEnded = false;
    player?.seekTo(seconds).catch(() => {});
  };
  return {
    play: () =>
      ignoringErrors(() => {
        if (hasFailed) player?.replace(url);
        hasFailed = false;
        if (hasEnded) seek(0);
        player?.play();
      }),
    pause: () => ignoringErrors(() => player?.pause()),
    seek: (seconds) => ignoringErrors(() => seek(seconds)),
    setSpeed: (speed) => ignoringErrors(() => player?.setPlaybackRate(speed)),
    release: () =>
      ignoringErrors(() => {
        // Without the pause, a released player would play on until it is garbage collected.
        player?.pause();
        player?.release();
      }),
  };
}
