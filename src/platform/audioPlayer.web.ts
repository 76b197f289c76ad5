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

export function audioPlayer(url: string, onStatus: (status: AudioStatus) => void): AudioPlayer {
  // Tests have no `Audio` unless they define a fake one.
  const player = typeof Audio === 'undefined' ? null : new Audio(url);
  const reportStatus = (): void => {
    if (!player) return;
    const { paused, ended, readyState, error, currentTime, duration } = player;
    onStatus({
      playing: !paused && !ended,
      buffering: !!url && !error && readyState < 3,
      time: currentTime,
      // A recording that was made in the browser has an infinite duration until it has been played once.
      duration: Number.isFinite(duration) ? duration : 0,
    });
  };
  for (const event of EVENTS) player?.addEventListener(event, reportStatus);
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
      for (const event of EVENTS) player?.removeEventListener(event, reportStatus);
      player?.pause();
    },
  };
}
