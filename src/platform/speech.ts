import type * as Library from 'expo-speech';
import { answerWithin, nativeLibrary } from './nativeLibrary';

const Speech = nativeLibrary<typeof Library>(['ExpoSpeech'], () => require('expo-speech'));

/** The phone's own Indian English voice; undefined when it has none. Waits until the engine has started. */
async function indianVoice(): Promise<string | undefined> {
  const voices = (await Speech.getAvailableVoicesAsync()).filter(({ language }) => language === 'en-IN');
  // Others speak over the network.
  return (voices.find(({ identifier }) => identifier.endsWith('local')) ?? voices[0])?.identifier;
}

/** The engine reads a language without its country, so the voice has to name the country. */
const speak = (text: string, pitch: number, voice?: string): Promise<void> =>
  new Promise((resolve, reject) => {
    Speech.speak(text, { language: 'en', voice, pitch, rate: 1, onDone: () => resolve(), onError: reject });
  });

/** A speech engine that has not started by then will not. */
const START_MS = 10_000;

let turn = 0;

export const speech = {
  /**
   * Speaks Indian English and answers when the words are out; after `hush` no answer comes any more.
   * Fails when the phone cannot speak.
   */
  async say(text: string, pitch: number): Promise<void> {
    const mine = ++turn;
    const voice = await answerWithin(START_MS, indianVoice());
    // What is said to an engine that still starts could not be taken back, so it is said only now.
    if (mine !== turn) return new Promise(() => {});
    // A voice may be listed and not be installed.
    return speak(text, pitch, voice).catch(() => speak(text, pitch));
  },

  hush(): void {
    turn++;
    (async () => Speech.stop())().catch(() => {});
  },
};
