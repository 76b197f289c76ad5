import { render, screen } from '@testing-library/react-native';
import { isTouchIgnored } from '../../tests/fingers';
import { RingingModal } from './RingingModal';

test('a card that has just appeared ignores taps and the back key, which were meant for the page below', async () => {
  jest.useFakeTimers();
  const onBack = jest.fn();
  const goBack = (): void => {
    const [modal] = screen.container.queryAll(({ props }) => !!props.onRequestClose);
    (modal!.props.onRequestClose as () => void)();
  };
  const card = (about: string) => (
    <RingingModal about={about} onBack={onBack}>
      {null}
    </RingingModal>
  );
  const { rerender } = await render(card('order 12'));
  expect(isTouchIgnored()).toBe(true);
  goBack();
  expect(onBack).not.toHaveBeenCalled();
  jest.advanceTimersByTime(600);
  expect(isTouchIgnored()).toBe(false);
  goBack();
  expect(onBack).toHaveBeenCalledTimes(1);
  await rerender(card('order 13'));
  expect(isTouchIgnored()).toBe(true);
  jest.useRealTimers();
});
