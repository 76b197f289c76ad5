import type * as Library from 'expo-speech';
import { answerWithin, nativeLibrary } from './nativeLibrary';

const Speech = nativeLibrary<typeof Library>(['ExpoSpeech'], () => require('expo-speech'));

/** How a text is spoken: in Indian English unless it is Hindi. */
export type Manner = { language?: 'en' | 'hi'; pitch?: number; rate?: number };

/** The phone's own Indian voice; undefined when it has none. Waits until the engine has started. */
async function indianVoice(spoken: string): Promise<string | undefined> {
  const voices = (await Speech.getAvailableVoicesAsync()).filter(
    ({ language }) => language === `${spoken}-IN`,
  );
  // Others speak over the network.
  return (voices.find(({ identifier }) => identifier.endsWith('local')) ?? voices[0])?.identifier;
}

/** The engine reads a language without its country, so the voice has to name the country. */
const speak = (text: string, manner: Library.SpeechOptions): Promise<void> =>
  new Promise((resolve, reject) => {
    Speech.speak(text, { ...manner, onDone: () => resolve(), onError: reject });
  });

/** A speech engine that has not started by then will not. */
const START_MS = 10_000;

let turn = 0;

export const speech = {
  /**
   * Speaks and answers when the words are out; after `hush` no answer comes any more. Fails when the phone
   * cannot speak.
   */
  async say(text: string, { language = 'en', pitch = 1, rate = 1 }: Manner = {}): Promise<void> {
    const mine = ++turn;
    const manner = { language, pitch, rate };
    const voice = await answerWithin(START_MS, indianVoice(language));
    // What is said to an engine that still starts could not be taken back, so it is said only now.
    if (mine !== turn) return new Promise(() => {});
    // A voice may be listed and not be installed.
    return speak(text, { ...manner, voice }).catch(() => speak(text, manner));
  },

  hush(): void {
    turn++;
    (async () => Speech.stop())().catch(() => {});
  },
};
