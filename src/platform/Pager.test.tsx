import { act, render, screen } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { Text } from 'react-native';
import type PagerView from 'react-native-pager-view';
import { Pager } from './Pager';

type NativeProps = ComponentProps<typeof PagerView>;

/** The phone's pager as far as the app knows it: what it is told to show, and what it says. */
const mockNative = { props: {} as NativeProps, asked: [] as number[] };

jest.mock('react-native-pager-view', () => {
  const { Component } = jest.requireActual('react');
  return class extends Component {
    setPageWithoutAnimation = (page: number) => mockNative.asked.push(page);
    render() {
      mockNative.props = this.props;
      return this.props.children;
    }
  };
});

const says = {
  state: (pageScrollState: string) =>
    act(() => mockNative.props.onPageScrollStateChanged?.({ nativeEvent: { pageScrollState } } as never)),
  page: (position: number) =>
    act(() => mockNative.props.onPageSelected?.({ nativeEvent: { position } } as never)),
};

const onSwipe = jest.fn();
const pages = (index: number) => (
  <Pager index={index} swipeEnabled onSwipe={onSwipe}>
    {['POS', 'Orders', 'Bills'].map((name) => (
      <Text key={name}>{name}</Text>
    ))}
  </Pager>
);

beforeEach(async () => {
  onSwipe.mockClear();
  mockNative.asked = [];
  await render(pages(0));
  await act(() => mockNative.props.onLayout?.({} as never));
  await says.page(0);
});

test('a swipe counts although the pager rests before it names the page', async () => {
  await says.state('dragging');
  await says.state('idle');
  await says.page(1);
  expect(onSwipe.mock.calls).toEqual([[1]]);
});

test('pages that the app asked for are no swipes, and the last one asked for stays in front', async () => {
  await says.state('dragging');
  await says.state('idle');
  await screen.rerender(pages(2));
  expect(mockNative.asked).toEqual([2]);
  // Back again before the pager has moved.
  await screen.rerender(pages(0));
  await says.page(2);
  expect(mockNative.asked).toEqual([2, 0]);
  await says.page(0);
  expect(onSwipe).not.toHaveBeenCalled();
});
