import { act, renderHook } from '@testing-library/react-native';
import { useLiveData } from './useLiveData';

test('a local change is not overwritten by a read that began before it, which is repeated', async () => {
  let unread = 2;
  const answers: (() => void)[] = [];
  const read = (): Promise<number> => {
    const then = unread;
    return new Promise((resolve) => answers.push(() => resolve(then)));
  };
  const { result } = await renderHook(() => useLiveData(read, 60_000, true));
  await act(async () => answers[0]!());
  await act(async () => void result.current.reload());
  unread = 1;
  await act(() => result.current.change(() => 0));
  await act(async () => answers[1]!());
  expect(result.current.data).toBe(0);
  await act(async () => answers[2]!());
  expect(result.current.data).toBe(1);
  expect(answers).toHaveLength(3);
});
