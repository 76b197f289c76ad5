import { fireEvent, render, screen as shown } from '@testing-library/react-native';
import { Text } from 'react-native';
import { lazyScreen, type PageInputs } from './screens';

test('a page whose code cannot be loaded says so, and opens at the next try', async () => {
  let fail: (reason: Error) => void = () => {};
  const load = jest.fn().mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  load.mockResolvedValue({ Bills: ({ page }: { page: string }) => <Text>{page}</Text> });
  await render(lazyScreen('Bills', load, 'page').draw({ page: 'bills' } as PageInputs));
  expect(shown.getByText('Loading…')).toBeVisible();
  fail(new Error('no connection'));
  await shown.findByText('This page could not be fetched.');
  await fireEvent.press(shown.getByRole('button'));
  await shown.findByText('bills');
  expect(load).toHaveBeenCalledTimes(2);
});
