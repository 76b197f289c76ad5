import type { Manner } from './speech';

/** What was said, for tests. */
export const spoken: string[] = [];

/** Tests have no voice: there the words are out as soon as they are heard. */
const voice = globalThis.speechSynthesis as SpeechSynthesis | undefined;

export const speech = {
  say(text: string, { language = 'en', pitch = 1, rate = 1 }: Manner = {}): Promise<void> {
    spoken.push(text);
    if (!voice) return Promise.resolve();
    const words = new SpeechSynthesisUtterance(text);
    Object.assign(words, { lang: `${language}-IN`, pitch, rate });
    return new Promise((resolve, reject) => {
      words.onend = () => resolve();
      words.onerror = ({ error }) => {
        if (error !== 'canceled' && error !== 'interrupted') reject(new Error(error));
      };
      voice.speak(words);
    });
  },

  hush(): void {
    voice?.cancel();
  },
};
