import type { LoopingTone } from './loopingTone';

/** For tests: the volume of each tone that is playing. */
export const playingTones = new Map<string | number, number>();

export function loopingTone([sound = '']: (string | number)[], volume: number): LoopingTone {
  const player = typeof Audio === 'undefined' ? null : new Audio(String(sound));
  const setVolume = (next: number): void => {
    playingTones.set(sound, next);
    if (player) player.volume = next;
  };
  setVolume(volume);
  if (player) player.loop = true;
  // Browsers play no sound before the first touch of the page. That is no error.
  player?.play().catch(() => {});
  return {
    setVolume,
    stop() {
      playingTones.delete(sound);
      player?.pause();
    },
  };
}
