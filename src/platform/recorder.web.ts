import { demoVoice } from './demoVoice';
import type { Recording } from './recorder';

async function hasMicrophone(): Promise<boolean> {
  const devices = (await globalThis.navigator?.mediaDevices?.enumerateDevices()) ?? [];
  return devices.some(({ kind }) => kind === 'audioinput');
}

const listen = (): Promise<MediaStream> => navigator.mediaDevices.getUserMedia({ audio: true });

/** Without a microphone a hum is recorded, as long as somebody would have spoken. */
function hum(): Recording {
  const start = Date.now();
  return { end: async () => demoVoice((Date.now() - start) / 1000), drop() {} };
}

export const recorder = {
  async mayRecord(): Promise<boolean> {
    if (!(await hasMicrophone())) return true;
    return listen().then(
      (sound) => {
        for (const track of sound.getTracks()) track.stop();
        return true;
      },
      () => false,
    );
  },

  async start(): Promise<Recording> {
    if (!(await hasMicrophone())) return hum();
    const sound = await listen();
    const box = new MediaRecorder(sound);
    const parts: Blob[] = [];
    box.ondataavailable = ({ data }) => parts.push(data);
    box.start();
    const stop = (): void => {
      if (box.state !== 'inactive') box.stop();
      for (const track of sound.getTracks()) track.stop();
    };
    return {
      end: () =>
        new Promise((resolve) => {
          box.onstop = () => resolve(URL.createObjectURL(new Blob(parts, { type: box.mimeType })));
          stop();
        }),
      drop: stop,
    };
  },
};
