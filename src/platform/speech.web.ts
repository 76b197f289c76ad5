/** What was said, for tests. */
export const spoken: string[] = [];

/** Tests have no voice: there the words are out as soon as they are heard. */
const voice = globalThis.speechSynthesis as SpeechSynthesis | undefined;

export const speech = {
  say(text: string, pitch: number): Promise<void> {
    spoken.push(text);
    if (!voice) return Promise.resolve();
    const words = new SpeechSynthesisUtterance(text);
    Object.assign(words, { lang: 'en-IN', pitch });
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
