import { withNativeTimeout } from './nativeLibrary';
import { nativeModules } from './nativeModules';

/** How a text is spoken. The default language is English. The voice is Indian if the phone has one. */
export type SpeechOptions = { language?: 'en' | 'hi'; pitch?: number; rate?: number };

/** A speech engine that needs longer to start does not start at all. */
const START_MS = 10_000;

let lastCall = 0;

export const speech = {
  /**
   * Speaks a text and resolves when it is finished. After `hush` the promise stays pending. Fails when the phone
   * cannot speak.
   */
  async say(text: string, { language = 'en', pitch = 1, rate = 1 }: SpeechOptions = {}): Promise<void> {
    const { shopVoice } = nativeModules;
    if (!shopVoice) throw new Error('This version of the app cannot speak.');
    const thisCall = ++lastCall;
    await withNativeTimeout(START_MS, shopVoice.start());
    // `hush` or another `say` was called during the start. The text was not passed on earlier, because a starting
    // engine cannot be stopped.
    if (thisCall !== lastCall) return new Promise(() => {});
    // The Indian voice may be listed without being installed.
    return shopVoice
      .say(text, language, pitch, rate, true)
      .catch(() => shopVoice.say(text, language, pitch, rate, false));
  },

  hush(): void {
    lastCall++;
    void nativeModules.shopVoice?.hush().catch(() => {});
  },
};
