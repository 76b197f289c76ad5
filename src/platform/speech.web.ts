import type { SpeechOptions } from './speech';

/** Everything that was spoken, for tests. */
export const spokenTexts: string[] = [];

/** Undefined in tests, where a text counts as spoken at once. */
const voice = globalThis.speechSynthesis as SpeechSynthesis | undefined;

export const speech = {
  say(text: string, { language = 'en', pitch = 1, rate = 1 }: SpeechOptions = {}): Promise<void> {
    spokenTexts.push(text);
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
