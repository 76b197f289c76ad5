import type { ShortSound } from './shortSound';

export const mixWithOtherSounds = async (): Promise<void> => {};

/** Browsers play no sound before the first touch of the page, which is no error. Tests have no sound at all. */
export function shortSound(file: number): ShortSound {
  const player = typeof Audio === 'undefined' ? null : new Audio(String(file));
  return {
    play() {
      if (!player) return;
      player.currentTime = 0;
      player.play().catch(() => {});
    },
  };
}
