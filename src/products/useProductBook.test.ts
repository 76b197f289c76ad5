import { act, renderHook, waitFor } from '@testing-library/react-native';
import { isHeld } from '../../tests/held';
import { settle } from '../../tests/settle';
import { signIn } from '../../tests/signIn';
import { useProductBook } from './useProductBook';

test('a slow first answer does not bring back what a newer one has replaced', async () => {
  await signIn(1);
  const answer = office.faults.hold('/products', 1);
  const { result } = await renderHook(() => useProductBook(true));
  await isHeld();
  office.faults.clear();
  await act(async () => result.current.refresh());
  await waitFor(() => expect(result.current.book).not.toBeNull());
  const fresh = result.current.book;
  office.shop.products = office.shop.products.slice(1);
  await settle(answer);
  expect(result.current.book).toBe(fresh);
});
