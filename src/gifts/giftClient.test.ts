import type { Fault } from '../../backoffice/faults.ts';
import { netStatus } from '../foundation/requests/netStatus';
import { keepToken } from '../foundation/session/token';
import { asNewRecord } from '../foundation/forms/latest';
import {
  deleteGift,
  fetchGiftDefaults,
  fetchGifts,
  type GiftInput,
  saveGift,
  setGiftLive,
  uploadGiftMedia,
} from './giftClient';
import { giftFormValues, parseGiftForm } from './giftForm';

beforeEach(async () => {
  netStatus.markOnline();
  await keepToken(office.tokenFor(1));
});

const buyers = async (search: string): Promise<string[]> =>
  (await fetchGifts(search, 'active')).data.gifts.map(({ buyer }) => buyer);

test('offline each search finds its own cached result, in every script', async () => {
  const searches = ['प्रिया', 'રમેશ', ' Anand ', ''];
  const found = [];
  for (const search of searches) found.push(await buyers(search));
  expect(found.map(({ length }) => length)).toEqual([1, 0, 1, 3]);
  office.faults.add({ kind: 'drop' });
  for (const [nth, search] of searches.entries()) expect(await buyers(search)).toEqual(found[nth]);
  expect(await buyers('ANAND')).toEqual(found[2]);
  await expect(buyers('मीरा')).rejects.toThrow('Network error');
});

test.each<[string, Fault, string]>([
  ['without a reason', { kind: 'status', status: 403 }, 'needs Labels access'],
  ['that is no JSON', { kind: 'text', status: 403 }, 'needs Labels access'],
  ['with a reason', { kind: 'refuse', status: 403, error: 'Ask Meera.' }, 'Ask Meera.'],
])('a denial %s is shown as a readable message', async (_name, fault, message) => {
  office.faults.add(fault);
  await expect(fetchGifts('', '')).rejects.toThrow(message);
});

test('a shop without defaults can fill in its first ones', async () => {
  office.faults.add({ kind: 'text', text: '{"success":true,"data":[]}' });
  expect(await fetchGiftDefaults()).toEqual({ message: '', note: '', media: [], sendsUpdates: true });
});

test('a long video is uploaded with a safe file name and its length, and comes back trimmed', async () => {
  const video = { uri: 'data:text/plain;base64,aGVsbG8=', name: '../दिवाली 1.mp4', type: 'video/mp4' };
  expect(await uploadGiftMedia('video', { ...video, seconds: 121.6 })).toMatchObject({
    type: 'video',
    trimmed: true,
    url: 'uploads/gifts/1-दिवाली 1.mp4',
  });
});

test('a photo does not count as trimmed if the back office sends the flag as text', async () => {
  const data = { id: 7, type: 'image', url: 'uploads/gifts/a.jpg', trimmed: '0' };
  office.faults.add({ kind: 'text', text: JSON.stringify({ success: true, data }) });
  const photo = { uri: 'data:text/plain;base64,aGVsbG8=', name: 'a.jpg', type: 'image/jpeg' };
  expect(await uploadGiftMedia('image', photo)).toEqual({ ...data, trimmed: false });
});

test('a gift page that was switched off counts as such if only the answer is lost', async () => {
  const [gift] = (await fetchGifts('', 'active')).data.gifts;
  office.faults.add({ kind: 'lose', on: '/status', times: 1 });
  await setGiftLive(gift!, false);
  office.faults.add({ kind: 'drop', on: '/status', times: 1 });
  await expect(setGiftLive(gift!, true)).rejects.toThrow('Network error');
});

test('a gift page counts as deleted only once the list no longer has it, also if its id comes as text', async () => {
  const [gift] = (await fetchGifts('', 'active')).data.gifts;
  const list = { success: true, data: { gifts: [{ id: String(gift!.id) }] } };
  office.faults.add({ kind: 'drop', on: '/delete', times: 1 });
  office.faults.add({ kind: 'text', text: JSON.stringify(list), on: '/gifts' });
  await expect(deleteGift(gift!)).rejects.toThrow('Network error');
});

test('a gift page that did not arrive does not count as created because the buyer has another one', async () => {
  const [first] = (await fetchGifts('', 'active')).data.gifts;
  const entered = parseGiftForm(giftFormValues(first)) as GiftInput;
  for (const other of [{ note: 'For the Nashik office' }, { media: [{ ...first!.media[0]!, id: 77 }] }]) {
    const create = () => saveGift(asNewRecord({ ...entered, ...other }));
    office.faults.add({ kind: 'drop', on: '/gifts/save', times: 1 });
    await expect(create()).rejects.toThrow('Network error');
    office.faults.add({ kind: 'lose', on: '/gifts/save', times: 1 });
    expect((await create()).id).not.toBe(first!.id);
  }
});

test('a new gift page is found after a lost answer if the back office has trimmed what was typed', async () => {
  const [first] = (await fetchGifts('', 'active')).data.gifts;
  const entered = parseGiftForm({ ...giftFormValues(first), buyer: 'Farah Khan ' }) as GiftInput;
  office.faults.add({ kind: 'lose', on: '/gifts/save', times: 1 });
  office.faults.add({ kind: 'refuse', error: 'Busy', on: '/gifts', after: 1, times: 1 });
  await expect(saveGift(asNewRecord(entered))).rejects.toThrow('Network error');
  const { pages } = office.shop.gifts;
  pages[0]!.sender_name = 'Farah Khan';
  office.ignoresReferences = true;
  const created = await saveGift(asNewRecord(entered));
  expect(created.buyer).toBe('Farah Khan');
  office.faults.add({ kind: 'text', text: '{"success":true}', on: '/gifts/save', times: 2 });
  expect(await saveGift(asNewRecord(entered))).toEqual(created);
  expect(await saveGift(asNewRecord(entered), created.id)).toEqual(created);
  expect(office.shop.gifts.pages).toHaveLength(pages.length);
});
