import type { LoopingTone } from './loopingTone';

/** The tones that play now with their volumes, for tests. */
export const playing = new Map<string | number, number>();

export function loopingTone([sound = '']: (string | number)[], volume: number): LoopingTone {
  const player = typeof Audio === 'undefined' ? null : new Audio(String(sound));
  const setVolume = (next: number): void => {
    playing.set(sound, next);
    if (player) player.volume = next;
  };
  setVolume(volume);
  if (player) player.loop = true;
  // Browsers stay silent until the page was touched; that is no failure.
  player?.play().catch(() => {});
  return {
    setVolume,
    stop() {
      playing.delete(sound);
      player?.pause();
    },
  };
}
