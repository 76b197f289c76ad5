import assert from 'node:assert/strict';
import { test } from 'node:test';
import { receive } from '../backoffice/inbox.ts';
import { PAGES } from '../src/pages/pages.ts';
import { OWNER } from './forms.ts';
import { isControl, nameOf, viewsInFront } from './reading.ts';
import { phone } from './phone.ts';
import { Storage } from './android/storage.ts';

const AT_ONCE = 5;
/** One in this many values is odd. If odd values are rare, a page gets further before it meets one. */
const RARITIES = [10, 40, 160];

const SEED = Number(process.env.SEED ?? Date.now() % 10_000);

/** A random number generator, which gives the same numbers for the same seed. */
function dice(seed: number): (sides: number) => number {
  let state = seed;
  return (sides) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}
const roll = dice(SEED);

/** Written as JSON, because only JSON can give a record a `__proto__`. */
const ODD = [
  'null',
  '{}',
  '[]',
  '[null]',
  '{"toString":0}',
  '{"valueOf":null,"toString":null}',
  '{"__proto__":{"length":1e9}}',
  '"toString"',
  '"constructor"',
  '"__proto__"',
  '"NaN"',
  '-1e21',
  '1e999',
  'true',
  JSON.stringify('ख'.repeat(20_000)),
  '['.repeat(500) + ']'.repeat(500),
];
const odd = (): string => ODD[roll(ODD.length)]!;

/** Writes an answer as JSON, with odd values here and there. */
function spoilt(value: unknown, rarity: number, depth = 0): string {
  if (depth > 1 && !roll(rarity)) return odd();
  if (Array.isArray(value)) return `[${value.map((one) => spoilt(one, rarity, depth + 1)).join()}]`;
  if (typeof value !== 'object' || value === null) return JSON.stringify(value);
  const fields = Object.entries(value).map(
    ([name, one]) => `${JSON.stringify(name)}:${spoilt(one, rarity, depth + 1)}`,
  );
  return `{${fields.join()}}`;
}

const here = phone({ staffId: OWNER });

test(`odd values in answers close neither the app nor its tabs (SEED=${SEED})`, async () => {
  const person = here.office.shop.staff.find(({ id }) => id === OWNER)!;
  for (let first = 0; first < PAGES.length; first += AT_ONCE) {
    const pages = PAGES.slice(first, first + AT_ONCE);
    person.tabs = pages.map(({ key }) => key);
    // The person's permissions have to arrive unchanged first.
    here.line.alter = undefined;
    await here.restart();
    here.line.alter = (answer) =>
      answer.includes('"nav_tabs"') ? answer : spoilt(JSON.parse(answer), RARITIES[roll(RARITIES.length)]!);
    for (const { label } of pages) {
      await here.press(new RegExp(`^${label}(,|$)`));
      await here.closeKeyboard();
      const { errors } = here.app;
      assert.ok(!errors.some((error) => error.startsWith('The app closed')), errors.join('\n'));
      errors.length = 0;
      const controls = viewsInFront(here.app.screen).filter(isControl).map(nameOf);
      for (const page of pages)
        assert.ok(
          controls.some((name) => name.startsWith(page.label)),
          `${page.label} is gone after ${label}: ${here.texts().join(' · ').slice(0, 300)}`,
        );
    }
  }
});

/** Messages that anybody can send to the shop. */
const MESSAGES = [
  () => `{"items":[{"name":${odd()},"qty":${odd()},"price":${odd()}}],"seller_note":${odd()}}`,
  () => `{"order_id":${odd()},"items":${odd()}}`,
  () => `{"latitude":${odd()},"longitude":${odd()},"name":${odd()}}`,
  () => `[reaction: ${odd()}]`,
  () => `[Template: ${odd()}] ${odd()}`,
  () => ' *a _b ~c'.repeat(5000),
  odd,
];
const LINKS = [
  'ads?tab=',
  'whatsapp?wa_id=',
  'factory?batch_id=',
  'orders?accept=1&order_id=',
  'salary?x=',
  '',
];
const KINDS = [
  'new_web_order',
  'factory_batch_queued',
  'whatsapp_message',
  'order_ring_stop',
  'ads',
  'toString',
];
const FIELDS = [
  'id',
  'order_id',
  'batch_id',
  'batch_no',
  'wa_id',
  'alert',
  'tab',
  'items_summary',
  'total',
  'status',
];

test(`odd messages, links and pushes do not close the app (SEED=${SEED})`, async () => {
  const { shop } = here.office;
  const [chat] = shop.inbox.chats;
  for (let nth = 0; nth < 20; nth++) receive(shop, chat!, { message: MESSAGES[roll(MESSAGES.length)]!() });
  receive(shop, chat!, { message: 'Namaste' });
  await here.press(/^WhatsApp/);
  await here.press(new RegExp(`^${chat!.name}`));
  await here.shows('Namaste');
  await here.restart();

  const text = (): string => String(JSON.parse(odd().replace(/^[[{].*/s, '"{}"'))).slice(0, 200);
  for (let nth = 0; nth < 20; nth++) {
    const url = `kvr://${LINKS[roll(LINKS.length)]}${encodeURIComponent(text())}`;
    here.app.tell('url', { url });
    await here.settle();
    const fields = FIELDS.filter(() => !roll(3)).map((name) => [name, text()]);
    const data = { type: KINDS[roll(KINDS.length)]!, ...Object.fromEntries(fields) };
    here.notifications.deliver({ data });
    await here.settle();
    const what = `${url} ${JSON.stringify(data)}`;
    assert.deepEqual(here.app.errors, [], what);
    assert.ok(here.texts().length, what);
  }
});

/** A stored text, with odd values in it. */
function spoiltText(text: string): string {
  try {
    const value: unknown = JSON.parse(text);
    if (roll(4) && typeof value === 'object') return spoilt(value, RARITIES[roll(2)]!, 1);
  } catch {
    // The text was not JSON.
  }
  return odd();
}

/** Everything that the phone stores, by name: the text, and a function that replaces it. */
function keptIn({ database, secure, files }: Storage): Map<string, [string, (text: string) => void]> {
  const write = database.prepare('UPDATE storage SET value = ? WHERE key = ?');
  const rows = database.prepare('SELECT key, value FROM storage').all() as { key: string; value: string }[];
  return new Map([
    ...rows.map(({ key, value }): Entry => [key, [value, (text) => void write.run(text, key)]]),
    ...[secure, files].flatMap((texts) =>
      [...texts].map(([key, value]): Entry => [key, [value, (text) => void texts.set(key, text)]]),
    ),
  ]);
}
type Entry = [string, [string, (text: string) => void]];

test(`with odd values in its storage the phone can still sell (SEED=${SEED})`, async () => {
  const { press, type, shows } = here;
  const person = here.office.shop.staff.find(({ id }) => id === OWNER)!;
  person.tabs = ['pos', 'orders', 'whatsapp', 'factory', 'products'];
  await here.restart();
  await here.restart();
  await press('Add Kaju Katli');
  await press(/^Open cart/);
  await press(/^Checkout,/);
  await type('Enter Mobile Number', '9876501234');
  here.line.state = 'cut';
  await press('Save Bill');
  await press(/^Next Bill/);
  await press('Add Motichoor Ladoo');
  here.line.state = 'up';
  for (const page of [/^Orders/, /^Factory/, /^Products/, /^WhatsApp/]) await press(page);
  await press(new RegExp(`^${here.office.shop.inbox.chats[0]!.name}`));
  await type('Message', 'Haan ji');
  await here.pass(5000);

  const { storage } = here;
  const names = [...keptIn(storage).keys()];
  assert.ok(names.length > 15, names.join());
  // Most can go wrong with the unfinished work, so it is tried several times.
  for (const name of [...names, ...Array.from({ length: 6 }, () => '@kvr_unfinished')]) {
    here.storage = new Storage(storage);
    const [text, write] = keptIn(here.storage).get(name)!;
    const now = spoiltText(text);
    write(now);
    await here.restart();
    const { errors } = here.app;
    const what = `${name}: ${now.slice(0, 500)}`;
    assert.ok(!errors.some((error) => error.startsWith('The app closed')), `${what}\n${errors.join('\n')}`);
    errors.length = 0;
    // Without a valid token nobody is signed in.
    if (name === 'kvr_auth_token') continue;
    const at = (error: unknown): never => assert.fail(`${what}\n${error}`);
    // The app may report what it cannot read, and odd permissions may make it ring.
    for (const answer of ['OK', 'ACCEPT PRODUCTION'])
      while (here.texts().includes(answer)) await press(answer).catch(at);
    await press(/^POS/).catch(at);
    if (here.texts().includes('Open Again')) await press('Open Again');
    await press('Add Kaju Katli').catch(at);
    await shows('CHECKOUT').catch(at);
  }
});
