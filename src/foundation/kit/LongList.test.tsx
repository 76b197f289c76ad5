import { fireEvent, render, screen } from '@testing-library/react-native';
import { isTouchIgnored } from '../../../tests/fingers';
import { memo } from 'react';
import { ScrollView, Text } from 'react-native';
import { LongList } from './LongList';

type Bill = { id: number; customer: string };

const rendered: string[] = [];
const Row = memo(function Row({ bill }: { bill: Bill }) {
  rendered.push(bill.customer);
  return <Text>{bill.customer}</Text>;
});

const HEIGHT = 100;
const idOf = ({ id }: Bill) => id;
const rowHeight = () => HEIGHT;
const draw = (bill: Bill) => <Row bill={bill} />;

const list = (items: Bill[], startAgainFor = '') => (
  <LongList
    items={items}
    keyOf={idOf}
    estimateHeight={rowHeight}
    renderItem={draw}
    scrollToTopKey={startAgainFor}
    empty={<Text>No bills</Text>}
  />
);

const bills = Array.from({ length: 300 }, (_, id): Bill => ({ id, customer: `Customer ${id}` }));
const texts = () => screen.getAllByText(/Customer/).map(({ children }) => children.join(''));

/** The rows rendered since the last call. */
const takeRendered = (): string[] => rendered.splice(0);

test('only rows near the screen are rendered, and rendered again only if they have changed', async () => {
  const view = await render(list(bills));
  const atFirst = texts();
  expect(atFirst[0]).toBe('Customer 0');
  expect(atFirst.length).toBeLessThan(30);
  takeRendered();

  const [first, second, ...others] = bills;
  const changed = [{ id: 300, customer: 'Customer new' }, first!, { ...second!, customer: 'Customer B' }];
  const now = jest.spyOn(performance, 'now').mockReturnValue(performance.now());
  await view.rerender(list([...changed, ...others]));
  // A tap aimed at the first row would hit another one now, so it is ignored.
  expect(isTouchIgnored()).toBe(true);
  now.mockRestore();
  expect(takeRendered()).toEqual(['Customer new', 'Customer B']);
  expect(texts().slice(0, 4)).toEqual(['Customer new', 'Customer 0', 'Customer B', 'Customer 2']);

  await fireEvent.scroll(screen.root!, {
    nativeEvent: { contentOffset: { y: 200 * (HEIGHT + 8) } },
  });
  expect(texts()).toContain('Customer 200');
  expect(texts()).not.toContain('Customer 0');

  await view.rerender(list(bills, 'another search'));
  expect(texts()[0]).toBe('Customer 0');
  await view.rerender(list([], 'a third one'));
  expect(screen.getByText('No bills')).toBeVisible();
  expect(screen.queryByText(/Customer/)).toBeNull();
});

const [first, second, third, ...others] = bills.slice(0, 20) as [Bill, Bill, Bill, ...Bill[]];
const added: Bill = { id: 300, customer: 'Customer new' };
test.each<[string, Bill[], Bill[], number]>([
  ['a row is added above', [first, second, third], [added, first, second, third], 1],
  ['a row is added below the first visible one', [first, second, third], [first, second, added, third], 0],
  ['a lower row goes to the top', [first, second, third, ...others], [others[0]!, first, second, third], 1],
  ['the first visible row goes to the top', [first, second, third], [second, first, third], 0],
  [
    'the first visible row goes to the end',
    [first, second, third, ...others],
    [first, third, ...others, second],
    -1,
  ],
  [
    'the first visible row goes below the only other one',
    [first, second, third],
    [first, third, added, second],
    -1,
  ],
])('what is being read stays in place when %s', async (_, before, after, rows) => {
  const scrollTo = jest.mocked(ScrollView.prototype.scrollTo);
  const view = await render(list(before));
  const y = HEIGHT + 20;
  await fireEvent.scroll(screen.root!, { nativeEvent: { contentOffset: { y } } });
  scrollTo.mockClear();
  await view.rerender(list(after));
  expect(scrollTo.mock.lastCall?.[0] ?? { y }).toMatchObject({ y: y + rows * (HEIGHT + 8) });
});
