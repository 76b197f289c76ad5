import type { AudioPlayer } from 'expo-audio';
import { hasLibrary } from './nativeLibrary';
import { Audio, mixWithOthers } from './shortSound';

export type LoopingTone = { setVolume(volume: number): void; stop(): void };

/**
 * Plays the first of the sounds that can be played, over and over until it is stopped: a file of the
 * phone by its address or one of the app's own. Volumes go from 0 to 1.
 */
export function loopingTone([sound, ...others]: (string | number)[], volume: number): LoopingTone {
  let level = volume;
  let player: AudioPlayer | undefined;

  function end(): void {
    // Released alone, it would sound on until the script's memory is cleared.
    player?.pause();
    player?.release();
    player = undefined;
  }

  function play(source: string | number | undefined): void {
    end();
    if (source === undefined || !hasLibrary('ExpoAudio')) return;
    player = Audio.createAudioPlayer(source);
    player.loop = true;
    player.volume = level;
    player.addListener('playbackStatusUpdate', ({ error }) => {
      if (error) play(others.shift());
    });
    player.play();
  }

  // Otherwise the notification that came along would take the loudspeaker from it.
  void mixWithOthers();
  play(sound);
  return {
    setVolume(next) {
      level = next;
      if (player) player.volume = next;
    },
    stop() {
      others.length = 0;
      end();
    },
  };
}
