import { answerWithin } from './nativeLibrary';
import { nativeModules } from './nativeModules';

/** How a text is spoken: in Indian English unless it is Hindi. */
export type Manner = { language?: 'en' | 'hi'; pitch?: number; rate?: number };

/** A speech engine that has not started by then will not. */
const START_MS = 10_000;

let turn = 0;

export const speech = {
  /**
   * Speaks and answers when the words are out; after `hush` no answer comes any more. Fails when the phone
   * cannot speak.
   */
  async say(text: string, { language = 'en', pitch = 1, rate = 1 }: Manner = {}): Promise<void> {
    const { shopVoice } = nativeModules;
    if (!shopVoice) throw new Error('This version of the app cannot speak.');
    const mine = ++turn;
    await answerWithin(START_MS, shopVoice.start());
    // What is said to an engine that still starts could not be taken back, so it is said only now.
    if (mine !== turn) return new Promise(() => {});
    // A voice may be listed and not be installed.
    return shopVoice
      .say(text, language, pitch, rate, true)
      .catch(() => shopVoice.say(text, language, pitch, rate, false));
  },

  hush(): void {
    turn++;
    void nativeModules.shopVoice?.hush().catch(() => {});
  },
};
