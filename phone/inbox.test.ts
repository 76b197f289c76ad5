import assert from 'node:assert/strict';
import { test } from 'node:test';
import { receive } from '../backoffice/inbox.ts';
import { phone } from './phone.ts';
import { nameOf, viewsInFront } from './reading.ts';

const here = phone({ staffId: 3 });
const { press, shows, pass } = here;
const inbox = () => here.office.shop.inbox;

/** Sends a message from a customer, and returns how long the phone takes to show it. */
async function showsAtOnce(message: string): Promise<number> {
  const { clock } = here.app;
  const start = clock.now;
  receive(here.office.shop, inbox().chats[0]!, { message });
  await shows(message);
  return clock.now - start;
}

test('messages appear as they come, also after a lost connection, but the phone does not listen in the background', async () => {
  await press('WhatsApp');
  await pass(10_000);
  assert.ok((await showsAtOnce('नमस्ते')) < 6000);
  for (const hangUp of inbox().listeners.values()) hangUp();
  await pass(3000);
  assert.equal(inbox().listeners.size, 1);
  assert.ok((await showsAtOnce('Hello?')) < 6000);

  here.app.putInFront(false);
  await pass(60_000);
  assert.equal(inbox().listeners.size, 0);
  here.app.putInFront(true);
  await pass(1000);
  assert.equal(inbox().listeners.size, 1);
  await press('POS');
  await pass(1000);
  assert.equal(inbox().listeners.size, 0);
});

test('a photo is sent to the customer once, even if the answer was lost', async () => {
  await press('WhatsApp');
  await press(/^Sunita Sharma/);
  const before = inbox().lastId;
  here.office.faults.add({ on: 'kq_send_whatsapp_media', kind: 'lose', times: 1 });
  await press('Camera');
  await press('Tap to retry');
  await pass(1000);
  const sent = inbox().chats[0]!.messages.filter(({ id }) => id > before);
  assert.deepEqual(
    sent.map(({ msg_type, mime_type }) => [msg_type, mime_type]),
    [['image', 'image/jpeg']],
  );
  assert.ok(!here.texts().includes('Tap to retry'));
});

test('a photo that is refused twice is sent at the third try, even if the cache was cleared', async () => {
  await press('WhatsApp');
  await press(/^Sunita Sharma/);
  const before = inbox().lastId;
  here.office.faults.add({ kind: 'drop' });
  await press('Camera');
  here.office.faults.clear();
  here.office.faults.add({ on: 'kq_send_whatsapp_media', kind: 'refuse', error: 'Number blocked', times: 2 });
  await pass(60_000);
  for (const name of here.storage.files.keys()) if (name.includes('/cache/')) here.storage.files.delete(name);
  await press('Tap to retry');
  await press('Keep');
  await press('Tap to retry');
  await pass(1000);
  assert.deepEqual(
    inbox().chats[0]!.messages.flatMap(({ id, msg_type }) => (id > before ? msg_type : [])),
    ['image'],
  );
});

test('a photo that was taken offline is sent later, even if the app was killed and its cache cleared', async () => {
  await press('WhatsApp');
  await press(/^Sunita Sharma/);
  const before = inbox().lastId;
  const sent = () => inbox().chats[0]!.messages.filter(({ id }) => id > before);
  here.office.faults.add({ kind: 'drop' });
  await press('Camera');
  await here.type('Message', 'Ye dekhiye');
  await press('Send');
  await here.restart();
  const filesIn = (folder: string) => [...here.storage.files.keys()].filter((name) => name.includes(folder));
  for (const name of filesIn('/cache/')) here.storage.files.delete(name);
  here.office.faults.clear();
  await pass(60_000);
  assert.deepEqual(filesIn('/waiting-'), []);
  assert.deepEqual(
    sent().map(({ msg_type, message }) => message || msg_type),
    ['image', 'Ye dekhiye'],
  );
  await press('WhatsApp');
  await press(/^Sunita Sharma/);
  await pass(1000);
  const marks = viewsInFront(here.app.screen).map(nameOf);
  assert.ok(!['Tap to retry', 'Not sent', 'Waiting to be sent'].some((mark) => marks.includes(mark)));
});

for (const kind of ['hold', 'lose', 'drop'] as const) {
  test(`the app is killed while it sends (${kind}): the customer gets each message once`, async () => {
    const { faults } = here.office;
    const openChat = async () => {
      await press('WhatsApp');
      await press(/^Sunita Sharma/);
    };
    await openChat();
    const before = inbox().lastId;
    const arrivals = ['kq_send_whatsapp_message', 'kq_send_whatsapp_media'].map((on) => {
      if (kind === 'hold') return faults.hold(on, 1);
      faults.add({ on, kind, times: 1 });
      return () => {};
    });
    await here.type('Message', 'Ji, ho gaya');
    await press('Send');
    await press('Camera');
    await here.restart();
    for (const arrive of arrivals) arrive();
    await openChat();
    // The app may have sent it by itself meanwhile.
    if (here.texts().includes('Tap to retry')) await press('Tap to retry');
    await pass(30_000);
    const sent = inbox().chats[0]!.messages.filter(({ id }) => id > before);
    assert.deepEqual(sent.map(({ msg_type, message }) => message || msg_type).sort(), [
      'Ji, ho gaya',
      'image',
    ]);
    const marks = viewsInFront(here.app.screen).map(nameOf);
    assert.ok(!marks.includes('Not sent') && !marks.includes('Waiting to be sent'));
  });
}
