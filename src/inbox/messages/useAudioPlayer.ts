import { useEffect, useRef, useState } from 'react';
import { type AudioPlayer, audioPlayer, type AudioStatus } from '../../platform/audioPlayer';

const SILENT: AudioStatus = { playing: false, buffering: false, time: 0, duration: 0 };

type Playback = AudioStatus & { toggle: () => void; seek: (seconds: number) => void };

/** Loads a recording, and plays it at once or when `toggle` is called. Playback ends when the component unmounts. */
export function useAudioPlayer(url: string, speed = 1, playsAtOnce = false): Playback {
  const [status, setStatus] = useState(SILENT);
  const player = useRef<AudioPlayer>(undefined);

  useEffect(() => {
    const mine = audioPlayer(url, setStatus);
    player.current = mine;
    if (playsAtOnce) mine.play();
    return () => mine.release();
  }, [url, playsAtOnce]);

  useEffect(() => player.current?.setSpeed(speed), [speed]);

  return {
    ...status,
    toggle: () => (status.playing ? player.current?.pause() : player.current?.play()),
    seek: (seconds) => player.current?.seek(seconds),
  };
}
