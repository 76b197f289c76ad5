import { render, screen } from '@testing-library/react-native';
import { RingingModal } from './RingingModal';

test('a card that has just come takes no tap or back key that was meant for what lay there before', async () => {
  jest.useFakeTimers();
  const onBack = jest.fn();
  const goBack = (): void => {
    const [modal] = screen.container.queryAll(({ props }) => !!props.onRequestClose);
    (modal!.props.onRequestClose as () => void)();
  };
  const isSwallowed = (): boolean => {
    const [content] = screen.container.queryAll(({ props }) => props.tabIndex === -1);
    return (content!.props.onStartShouldSetResponderCapture as () => boolean)();
  };
  const card = (about: string) => (
    <RingingModal about={about} onBack={onBack}>
      {null}
    </RingingModal>
  );
  const { rerender } = await render(card('order 12'));
  expect(isSwallowed()).toBe(true);
  goBack();
  expect(onBack).not.toHaveBeenCalled();
  jest.advanceTimersByTime(600);
  expect(isSwallowed()).toBe(false);
  goBack();
  expect(onBack).toHaveBeenCalledTimes(1);
  await rerender(card('order 13'));
  expect(isSwallowed()).toBe(true);
  jest.useRealTimers();
});
