import type * as Library from 'expo-audio';
import { nativeLibrary } from './nativeLibrary';

export const Audio = nativeLibrary<typeof Library>(['ExpoAudio'], () => require('expo-audio'));

export type ShortSound = { play(): void };

let mixes = false;

/**
 * Beeps are heard on a silent phone too, and do not stop what else is playing. Set once for the app;
 * after a failure the next call tries again.
 */
export async function mixWithOthers(): Promise<void> {
  if (mixes) return;
  mixes = true;
  try {
    await Audio.setAudioModeAsync({ playsInSilentMode: true, interruptionMode: 'mixWithOthers' });
  } catch {
    mixes = false;
  }
}

/**
 * A beep from the app's own files, loaded at once so that it sounds without delay. Played again
 * while it sounds, it starts over. A phone that cannot play it stays silent.
 */
export function shortSound(file: number): ShortSound {
  let player: Library.AudioPlayer | undefined;
  let ready = true;
  const rewind = (): void => {
    player?.seekTo(0).catch(() => {});
  };
  try {
    player = Audio.createAudioPlayer(file);
    player.volume = 1;
    player.addListener('playbackStatusUpdate', ({ didJustFinish }) => {
      if (!didJustFinish) return;
      player?.pause();
      rewind();
      ready = true;
    });
  } catch {
    // Nothing to play with.
  }
  return {
    play() {
      try {
        if (!ready) rewind();
        ready = false;
        player?.play();
      } catch {
        // The player was taken away by the system.
      }
    },
  };
}
