import { keyValue } from '../platform/keyValue';
import { remoteRingtones } from './remoteRingtones';

const tone = (name: string): string => `${office.url}/api/v1/ringtones?${name}`;
const onPhone = () => remoteRingtones.getLocalToneUri('order_ring');
const downloads = (): number => office.requests.filter((request) => request === '/api/v1/ringtones').length;

test('the phone keeps the tone that the back office chose', async () => {
  const warn = jest.spyOn(console, 'warn').mockImplementation(() => {});
  await remoteRingtones.sync();
  expect(await onPhone()).toBeNull();

  office.shop.ringtones = { salesman_order_ring: tone('bells') };
  await remoteRingtones.sync();
  expect(await onPhone()).toBe(tone('bells'));

  // Some servers send 1 for true.
  const assignments = { salesman_order_ring: tone('drums') };
  const text = JSON.stringify({ success: 1, data: { assignments } });
  office.faults.add({ on: '/ringtones', kind: 'text', text, times: 1 });
  await remoteRingtones.sync();
  expect(await onPhone()).toBe(tone('drums'));

  await remoteRingtones.sync();
  const asked = downloads();
  await remoteRingtones.sync();
  expect(downloads()).toBe(asked + 1);

  // A download fails: the old tone is kept.
  office.shop.ringtones = { salesman_order_ring: 'http://127.0.0.1:1/drum.mp3' };
  await remoteRingtones.sync();
  expect(await onPhone()).toBe(tone('bells'));
  expect(warn).toHaveBeenCalledTimes(1);

  // A tone that does not exist is tried again. Until then the phone uses the app's own chime.
  office.shop.ringtones = { salesman_order_ring: `${office.url}/no-such-tone.mp3` };
  await remoteRingtones.sync();
  expect(await onPhone()).toBeNull();
  await remoteRingtones.sync();
  expect(office.requests.filter((request) => request === '/no-such-tone.mp3')).toHaveLength(2);

  office.faults.add({ on: '/ringtones', kind: 'refuse', error: 'Not today' });
  const before = await keyValue.get('kvr_salesman_cached_ringtones');
  await remoteRingtones.sync();
  expect(await keyValue.get('kvr_salesman_cached_ringtones')).toBe(before);
  warn.mockRestore();
});
