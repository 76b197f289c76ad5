import fc from 'fast-check';
import { runUntilWaiting, ShakyPhone } from '../../../tests/shakyPhone';
import type * as OfOutbox from '../../foundation/offline/outbox';
import type * as OfNet from '../../foundation/requests/netStatus';
import type * as OfToken from '../../foundation/session/token';
import type * as OfStorage from '../../platform/keyValue';
import type * as OfConversations from '../conversations';
import type * as OfSending from './sending';

// These modules keep nothing from one run of the app to the next and are slow to load, so all runs share them.
for (const name of [
  '@noble/hashes/sha2',
  '@noble/hashes/utils',
  '../../foundation/session/session',
  '../../foundation/session/token',
]) {
  const shared: unknown = jest.requireActual(name);
  jest.doMock(name, () => shared);
}

const loadApp = () => ({
  ...(require('../../platform/keyValue') as typeof OfStorage),
  ...(require('../../foundation/requests/netStatus') as typeof OfNet),
  ...(require('../../foundation/offline/outbox') as typeof OfOutbox),
  ...(require('../../foundation/session/token') as typeof OfToken),
  ...(require('../conversations') as typeof OfConversations),
  ...(require('./sending') as typeof OfSending),
});
type App = ReturnType<typeof loadApp>;

/** Loads the app's code afresh, as when the app is started on this phone. */
function startApp(phone: ShakyPhone): App {
  let app!: App;
  jest.isolateModules(() => {
    app = loadApp();
  });
  Object.assign(app.keyValue, phone.storage());
  void app.keepToken(office.tokenFor(3));
  return app;
}

/** Two customers, one of whom writes to both of the shop's numbers. */
const CHATS = [
  { wa_id: '919890000001', account_id: 1 },
  { wa_id: '919890000001', account_id: 2 },
  { wa_id: '919890000002', account_id: 1 },
];

type Text = { words: string; to: (typeof CHATS)[number]; isForgotten: boolean };

const later = async (): Promise<void> => {
  await runUntilWaiting();
  jest.advanceTimersByTime(5);
  await runUntilWaiting();
};

/** Staff write, open chats, retry and close the app, while anything may fail. */
async function live(phone: ShakyPhone): Promise<{ app: App; texts: Text[] }> {
  let app = startApp(phone);
  const texts: Text[] = [];
  const open = (chat: Text['to']) => [app.loadMessages(chat, true), app.openConversation(chat)];
  const failedIn = (chat: Text['to']) =>
    app.getConversation(chat).rows.filter(({ status }) => status === 'failed');

  while (!phone.isCalm) {
    const chat = CHATS[phone.choose(CHATS.length)]!;
    const turn = phone.choose(20);
    if (turn < 4) {
      const words = `Text ${texts.length + 1}.`;
      phone.story.push(`SAY ${words}`);
      texts.push({ words, to: chat, isForgotten: false });
      void app.sendText(chat, words);
    } else if (turn < 6) void open(chat);
    else if (turn === 6) void app.pollMessages(chat);
    else if (turn === 7) void failedIn(chat).map(app.retryMessage);
    else if (turn === 8) void app.outbox.flush();
    else if (turn === 9) app.netStatus.markOnline();
    else if (turn === 10) {
      await phone.kill();
      const disk = [...phone.disk.values()].join();
      // A text that the phone had no time to store is lost, and not expected to arrive.
      for (const text of texts) text.isForgotten ||= !disk.includes(text.words);
      app = startApp(phone);
    } else {
      await later();
      await phone.step();
    }
  }
  const rest = async (): Promise<void> => {
    do await later();
    while (await phone.step());
  };
  // From here on everything works, and messages marked as failed are sent again.
  for (let round = 0; round < 3; round++) {
    await rest();
    app.netStatus.markOnline();
    void app.outbox.retryFailed();
    for (const chat of CHATS) {
      await rest();
      void open(chat);
      await rest();
      void failedIn(chat).map(app.retryMessage);
    }
  }
  await rest();
  return { app, texts };
}

test('whatever fails on the way, each text reaches its own customer once, and none stays pending', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  // A time limit, so that a busy machine runs fewer schedules.
  const realNow = performance.now.bind(performance);
  const end = realNow() + 15_000;
  jest.useFakeTimers({ doNotFake: ['nextTick', 'queueMicrotask', 'setImmediate'] });
  const tapes = fc.array(fc.nat(9999), { maxLength: 200, size: 'max' });
  await fc.assert(
    fc.asyncProperty(tapes, async (tape) => {
      if (realNow() > end) return;
      office.reset();
      const phone = new ShakyPhone(tape, office);
      globalThis.fetch = phone.fetch as typeof fetch;
      const { app, texts } = await live(phone);
      try {
        for (const chat of CHATS) {
          const got = office.shop.inbox.chats
            .filter(({ wa_id, account_id }) => wa_id === chat.wa_id && account_id === chat.account_id)
            .flatMap(({ messages }) => messages.map(({ message }) => message));
          const meant = texts.filter(({ to }) => to === chat);
          // A phone that cannot store anything may lose texts.
          const due = meant.filter(({ isForgotten }) => !isForgotten && !phone.failedKeys.size);
          expect(got).toEqual(expect.arrayContaining(due.map(({ words }) => words)));
          expect(meant.map(({ words }) => words)).toEqual(expect.arrayContaining(got));
          expect(new Set(got).size).toBe(got.length);
          const { rows } = app.getConversation(chat);
          expect(rows.map(({ message, status }) => [message, status])).toEqual(
            got.map((message) => [message, 'sent']),
          );
        }
      } catch (error) {
        (error as Error).message += `\n\n${phone.story.join('\n')}`;
        throw error;
      }
    }),
    // Do not shrink a failed schedule, which would take minutes. Its story is printed instead.
    { numRuns: 150, endOnFailure: true },
  );
});
