import type { AudioPlayer, AudioStatus } from './audioPlayer';

const EVENTS = [
  'durationchange',
  'timeupdate',
  'play',
  'pause',
  'waiting',
  'canplay',
  'seeked',
  'ended',
  'error',
];

export function audioPlayer(url: string, tell: (status: AudioStatus) => void): AudioPlayer {
  // Tests bring a sound system of their own, or have none.
  const player = typeof Audio === 'undefined' ? null : new Audio(url);
  const hear = (): void => {
    if (!player) return;
    const { paused, ended, readyState, error, currentTime, duration } = player;
    tell({
      playing: !paused && !ended,
      buffering: !!url && !error && readyState < 3,
      time: currentTime,
      // What the browser has recorded itself has no end until it was played.
      duration: Number.isFinite(duration) ? duration : 0,
    });
  };
  for (const event of EVENTS) player?.addEventListener(event, hear);
  return {
    play() {
      if (player?.error) player.load();
      player?.play().catch(() => {});
    },
    pause: () => player?.pause(),
    seek(seconds) {
      if (player) player.currentTime = seconds;
    },
    setSpeed(speed) {
      if (player) player.playbackRate = speed;
    },
    release() {
      for (const event of EVENTS) player?.removeEventListener(event, hear);
      player?.pause();
    },
  };
}
