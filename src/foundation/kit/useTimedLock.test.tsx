import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { PageSheet } from './PageSheet';

test('a sheet that waits for something can be closed after a while', async () => {
  jest.useFakeTimers();
  const onBack = jest.fn();
  await render(
    <PageSheet title="Return Items" locked onBack={onBack}>
      {null}
    </PageSheet>,
  );
  const back = screen.getByRole('button', { name: 'Back' });
  await fireEvent.press(back);
  expect(onBack).not.toHaveBeenCalled();
  await act(() => jest.advanceTimersByTime(20_000));
  await fireEvent.press(back);
  expect(onBack).toHaveBeenCalled();
  jest.useRealTimers();
});
