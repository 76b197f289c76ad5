import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { receive, storeInboxFile } from '../backoffice/inbox.ts';
import { phone, type Phone } from './phone.ts';

const SALESMAN = { staffId: 3 };

async function openChat({ press }: Phone): Promise<void> {
  await press('WhatsApp');
  await press(/^Sunita Sharma/);
}
const said = ({ office }: Phone) => office.shop.inbox.chats[0]!.messages.at(-1)!;

describe('a phone with a microphone', () => {
  const here = phone(SALESMAN);
  const { press, shows, pass } = here;
  const recordings = () => [...here.storage.files.keys()].filter((name) => name.includes('/Audio/'));

  test('records a voice note, sends it, and deletes a recording that is not sent', async () => {
    await openChat(here);
    await press('Record voice note');
    assert.equal(here.microphone.open.size, 1);
    await pass(3000);
    await press('Delete recording');
    assert.deepEqual([here.microphone.open.size, recordings()], [0, []]);

    await press('Record voice note');
    await pass(7000);
    await press('Send voice note');
    await pass(1000);
    const { msg_type, mime_type, media_id } = said(here);
    assert.deepEqual([msg_type, mime_type], ['audio', 'audio/mp4']);
    const { bytes } = here.office.shop.inbox.blobs.get(media_id!)!;
    assert.match(Buffer.from(bytes()).toString(), /^[789]\d{3} ms$/);
    assert.equal(here.microphone.open.size, 0);

    // Playing stops when the chat is closed.
    await press('Play voice note');
    assert.equal(here.notifications.playing.size, 1);
    await press('Back to chats');
    assert.equal(here.notifications.playing.size, 0);
  });

  test('reports a failed recording, and frees the microphone when the chat is closed', async () => {
    const before = said(here);
    await openChat(here);
    here.microphone.isTaken = true;
    await press('Record voice note');
    await shows('Recording Failed');
    await press('OK');
    here.microphone.isTaken = false;
    here.microphone.isAllowed = false;
    await press('Record voice note');
    await shows('Microphone Permission Required');
    await press('OK');
    here.microphone.isAllowed = true;
    await press('Record voice note');
    await press('Back to chats');
    assert.equal(here.microphone.open.size, 0);
    assert.equal(said(here), before);
  });

  test('saves each downloaded document, and reports one that is gone', async () => {
    const { inbox } = here.office.shop;
    const media_id = storeInboxFile(inbox, {
      type: 'application/pdf',
      bytes: () => Buffer.from('all bills'),
    });
    receive(here.office.shop, inbox.chats[0]!, { msg_type: 'document', media_id });
    await openChat(here);
    await press('Open Document.pdf');
    for (const answer of ['Saved to downloads/Document.pdf', 'Saved to downloads/Document (2).pdf']) {
      await press('Download');
      await shows(answer);
      await press('OK');
    }
    inbox.blobs.delete(media_id);
    await press('Download');
    await shows('The file is not available any more (HTTP 404).');
    const kept = [...here.storage.files].filter(([name]) => name.includes('/downloads/'));
    assert.deepEqual(
      kept.map(([, text]) => text),
      ['all bills', 'all bills'],
    );
  });
});

for (const fault of ['missing', 'throws', 'silent'] as const) {
  describe(`a phone whose sound library is ${fault}`, () => {
    const here = phone({ ...SALESMAN, faults: { 'expo-audio': fault } });
    test('still sends text messages', async () => {
      await openChat(here);
      await here.press('Record voice note');
      await here.pass(10_000);
      if (fault !== 'silent') {
        await here.shows('Recording Failed');
        await here.press('OK');
      }
      await here.type('Message', 'Ji, ho jayega');
      await here.press('Send');
      assert.equal(said(here).message, 'Ji, ho jayega');
    });
  });
}
