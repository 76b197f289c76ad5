import { render, screen } from '@testing-library/react-native';
import { RingingModal } from './RingingModal';

test('a card that has just come takes no tap that was meant for what lay there before, nor for the last one', async () => {
  jest.useFakeTimers();
  const isSwallowed = (): boolean => {
    const [content] = screen.container.queryAll(({ props }) => !!props.onStartShouldSetResponderCapture);
    return (content!.props.onStartShouldSetResponderCapture as () => boolean)();
  };
  const card = (about: string) => <RingingModal about={about}>{null}</RingingModal>;
  const { rerender } = await render(card('order 12'));
  expect(isSwallowed()).toBe(true);
  jest.advanceTimersByTime(600);
  expect(isSwallowed()).toBe(false);
  await rerender(card('order 13'));
  expect(isSwallowed()).toBe(true);
  jest.useRealTimers();
});
