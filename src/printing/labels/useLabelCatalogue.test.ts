import { act, renderHook, waitFor } from '@testing-library/react-native';
import { keepToken } from '../../foundation/session/token';
import { useLabelCatalogue } from './useLabelCatalogue';

test('a phone without a cached catalogue says that it could not load one, and tries again when asked', async () => {
  await keepToken(office.tokenFor(1));
  office.faults.add({ kind: 'drop' });
  const { result } = await renderHook(() => useLabelCatalogue(true));
  await waitFor(() => expect(result.current.error).toBe('Network error. Check your connection.'));
  office.faults.clear();
  await act(() => result.current.refresh());
  await waitFor(() => expect(result.current.catalogue?.products.length).toBeGreaterThan(0));
});
