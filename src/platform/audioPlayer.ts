import { Audio } from './shortSound';

/** Times in seconds, 0 while they are not known. */
export type AudioStatus = { playing: boolean; buffering: boolean; time: number; duration: number };

export type AudioPlayer = {
  /** From the beginning when the sound had run to its end. */
  play(): void;
  pause(): void;
  seek(seconds: number): void;
  /** From 0.1 to 2; 1 is as recorded. */
  setSpeed(speed: number): void;
  /** Ends the sound too. */
  release(): void;
};

const STATUS_EVERY_MS = 250;

/**
 * Loads a sound and tells how it stands. Several may play at once. What cannot be played stays silent, and
 * is asked for anew by the next `play`: the line may be back.
 */
export function audioPlayer(url: string, tell: (status: AudioStatus) => void): AudioPlayer {
  let hasEnded = false;
  let hasFailed = false;

  function open() {
    const player = Audio.createAudioPlayer(url || null, { updateInterval: STATUS_EVERY_MS });
    player.addListener('playbackStatusUpdate', (status) => {
      hasFailed ||= !!status.error;
      hasEnded ||= status.didJustFinish;
      // At its end the phone still means to play: it would go on from wherever somebody leads it.
      if (status.didJustFinish) player.pause();
      const { playing, isBuffering, currentTime, duration } = status;
      tell({ playing, buffering: isBuffering, time: currentTime, duration });
    });
    return player;
  }

  /** The phone may lack the library, or have taken the player away. */
  const quietly = <T>(act: () => T): T | undefined => {
    try {
      return act();
    } catch {
      return undefined;
    }
  };

  const player = quietly(open);
  const seek = (seconds: number): void => {
    hasEnded = false;
    player?.seekTo(seconds).catch(() => {});
  };
  return {
    play: () =>
      quietly(() => {
        if (hasFailed) player?.replace(url);
        hasFailed = false;
        if (hasEnded) seek(0);
        player?.play();
      }),
    pause: () => quietly(() => player?.pause()),
    seek: (seconds) => quietly(() => seek(seconds)),
    setSpeed: (speed) => quietly(() => player?.setPlaybackRate(speed)),
    release: () =>
      quietly(() => {
        // Released alone, it would sound on until the script's memory is cleared.
        player?.pause();
        player?.release();
      }),
  };
}
