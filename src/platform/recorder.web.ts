import { demoVoice } from './demoVoice';
import type { Recording } from './recorder';

async function hasMicrophone(): Promise<boolean> {
  const devices = (await globalThis.navigator?.mediaDevices?.enumerateDevices()) ?? [];
  return devices.some(({ kind }) => kind === 'audioinput');
}

const openMicrophone = (): Promise<MediaStream> => navigator.mediaDevices.getUserMedia({ audio: true });

/** Without a microphone the recording is a hum of the same length. */
function recordHum(): Recording {
  const start = Date.now();
  return { end: async () => demoVoice((Date.now() - start) / 1000), drop() {} };
}

export const recorder = {
  async requestPermission(): Promise<boolean> {
    if (!(await hasMicrophone())) return true;
    return openMicrophone().then(
      (sound) => {
        for (const track of sound.getTracks()) track.stop();
        return true;
      },
      () => false,
    );
  },

  async start(): Promise<Recording> {
    if (!(await hasMicrophone())) return recordHum();
    const sound = await openMicrophone();
    const mediaRecorder = new MediaRecorder(sound);
    const parts: Blob[] = [];
    mediaRecorder.ondataavailable = ({ data }) => parts.push(data);
    mediaRecorder.start();
    const stop = (): void => {
      if (mediaRecorder.state !== 'inactive') mediaRecorder.stop();
      for (const track of sound.getTracks()) track.stop();
    };
    return {
      end: () =>
        new Promise((resolve) => {
          mediaRecorder.onstop = () =>
            resolve(URL.createObjectURL(new Blob(parts, { type: mediaRecorder.mimeType })));
          stop();
        }),
      drop: stop,
    };
  },
};
