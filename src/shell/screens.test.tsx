import { fireEvent, render, screen as shown } from '@testing-library/react-native';
import { Text } from 'react-native';
import { type PageInputs, screen } from './screens';

test('a page whose code does not come says so, and opens at the next try', async () => {
  const load = jest.fn().mockRejectedValueOnce(new Error('no connection'));
  load.mockResolvedValue(({ page }: { page: string }) => <Text>{page}</Text>);
  await render(screen(load, 'page').draw({ page: 'bills' } as PageInputs));
  await shown.findByText('This page could not be fetched.');
  await fireEvent.press(shown.getByRole('button'));
  await shown.findByText('bills');
  expect(load).toHaveBeenCalledTimes(2);
});
