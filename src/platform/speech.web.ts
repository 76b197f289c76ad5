import type { Manner } from './speech';

/** Everything that was spoken, for tests. */
export const spoken: string[] = [];

/** Undefined in tests, where a text counts as spoken at once. */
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
