import { keyValue } from '../../platform/keyValue.web';
import { createListStore, onDamagedData } from './createListStore';

const store = createListStore<number>('numbers', (entry) => typeof entry === 'number', {
  content: 'its numbers',
});

beforeEach(() => keyValue.remove('numbers'));
afterEach(() => jest.restoreAllMocks());

test('simultaneous changes are all stored, in order', async () => {
  await Promise.all([1, 2, 3, 4].map((value) => store.change((list) => [...list, value])));
  expect(await store.read()).toEqual([1, 2, 3, 4]);
});

test('a failed read or write does not change the stored list', async () => {
  await store.change(() => [1]);
  jest.spyOn(keyValue, 'get').mockRejectedValueOnce(new Error('disk'));
  await expect(store.change((list) => [...list, 2])).rejects.toThrow('disk');
  jest.spyOn(keyValue, 'set').mockRejectedValueOnce(new Error('full'));
  await expect(store.change((list) => [...list, 3])).rejects.toThrow('full');
  expect(await store.read()).toEqual([1]);
});

test.each([
  ['[1, 2', []],
  ['{"not":"a list"}', []],
  ['[1,null,2,{}]', [1, 2]],
])('damaged data is moved to another key: %s', async (text, sound) => {
  const heard = jest.fn();
  const remove = onDamagedData.add(heard);
  const warned = jest.spyOn(console, 'warn').mockImplementation(() => {});
  const set = jest.spyOn(keyValue, 'set');
  await keyValue.set('numbers', text);
  expect(await store.change((list) => [...list, 5])).toEqual([...sound, 5]);
  expect(set).toHaveBeenCalledWith(expect.stringMatching(/^numbers\.unreadable\.\d+$/), text);
  expect(heard).toHaveBeenCalledWith('its numbers');
  expect(warned).toHaveBeenCalledTimes(1);
  remove();
});
