import { act, renderHook, waitFor } from '@testing-library/react-native';
import { settle } from '../../../tests/settle';
import { keyValue } from '../../platform/keyValue';
import type { ChatMessage } from '../chatRecords';
import { useStars } from './useStars';

const message = (id: number, created_at = '2026-12-17 10:00') => ({ id, created_at }) as ChatMessage;
const KEY = '@kvr_starred_919822012345';

test('stars are stored for each chat, by time for a message without an id', async () => {
  await keyValue.set(KEY, '[4]');
  const chat = await renderHook(() => useStars('919822012345'));
  await waitFor(() => expect(chat.result.current.starred).toEqual([4]));
  await act(() => {
    chat.result.current.toggleStar(message(4));
    chat.result.current.toggleStar(message(7));
  });
  await act(() => chat.result.current.toggleStar(message(0)));
  expect(chat.result.current.starred).toEqual([7, '2026-12-17 10:00']);
  await waitFor(async () => expect(await keyValue.get(KEY)).toBe('[7,"2026-12-17 10:00"]'));

  const other = await renderHook(() => useStars('web_4'));
  await settle();
  expect(other.result.current.starred).toEqual([]);
});
