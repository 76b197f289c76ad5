import type { AudioPlayer } from 'expo-audio';
import { hasNativeModule } from './nativeLibrary';
import { Audio, mixWithOtherSounds } from './shortSound';

export type LoopingTone = { setVolume(volume: number): void; stop(): void };

/**
 * Plays the first sound that can be played, again and again until it is stopped. A sound is the URI of a file, or the
 * number of a sound file in the app. Volumes go from 0 to 1.
 */
export function loopingTone([sound, ...others]: (string | number)[], volume: number): LoopingTone {
  let currentVolume = volume;
  let player: AudioPlayer | undefined;

  function end(): void {
    // Without the pause, a released player would play on until it is garbage collected.
    player?.pause();
    player?.release();
    player = undefined;
  }

  function play(source: string | number | undefined): void {
    end();
    if (source === undefined || !hasNativeModule('ExpoAudio')) return;
    player = Audio.createAudioPlayer(source);
    player.loop = true;
    player.volume = currentVolume;
    player.addListener('playbackStatusUpdate', ({ error }) => {
      if (error) play(others.shift());
    });
    player.play();
  }

  // Otherwise the tone would be interrupted by the sound of the notification that arrives with the order.
  void mixWithOtherSounds();
  play(sound);
  return {
    setVolume(next) {
      currentVolume = next;
      if (player) player.volume = next;
    },
    stop() {
      others.length = 0;
      end();
    },
  };
}
