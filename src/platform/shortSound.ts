import type * as Library from 'expo-audio';
import { nativeLibrary } from './nativeLibrary';

export const Audio = nativeLibrary<typeof Library>(['ExpoAudio'], () => require('expo-audio'));

export type ShortSound = { play(): void };

let mixes = false;

/**
 * Lets sounds play on a silent phone and beside other apps' sounds. Set once for the app; after a failure the
 * next call tries again.
 */
export async function mixWithOtherSounds(): Promise<void> {
  if (mixes) return;
  mixes = true;
  try {
    await Audio.setAudioModeAsync({ playsInSilentMode: true, interruptionMode: 'mixWithOthers' });
  } catch {
    mixes = false;
  }
}

/**
 * A beep from the app's own files. It is loaded in advance, so that it plays without delay, and starts over if it
 * is played again. Errors are ignored.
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
    // The audio library is missing.
  }
  return {
    play() {
      try {
        if (!ready) rewind();
        ready = false;
        player?.play();
      } catch {
        // The system has closed the player.
      }
    },
  };
}
