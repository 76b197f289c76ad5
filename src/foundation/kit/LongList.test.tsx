import { fireEvent, render, screen } from '@testing-library/react-native';
import { isIgnored } from '../../../tests/fingers';
import { memo } from 'react';
import { Text } from 'react-native';
import { LongList } from './LongList';

type Bill = { id: number; customer: string };

const drawn: string[] = [];
const Row = memo(function Row({ bill }: { bill: Bill }) {
  drawn.push(bill.customer);
  return <Text>{bill.customer}</Text>;
});

const HEIGHT = 100;
const idOf = ({ id }: Bill) => id;
const heightOf = () => HEIGHT;
const draw = (bill: Bill) => <Row bill={bill} />;

const list = (items: Bill[], startAgainFor = '') => (
  <LongList
    items={items}
    keyOf={idOf}
    heightOf={heightOf}
    draw={draw}
    startAgainFor={startAgainFor}
    empty={<Text>No bills</Text>}
  />
);

const bills = Array.from({ length: 300 }, (_, id): Bill => ({ id, customer: `Customer ${id}` }));
const texts = () => screen.getAllByText(/Customer/).map(({ children }) => children.join(''));

/** What was drawn since the last look. */
const news = (): string[] => drawn.splice(0);

test('it draws the rows around the screen, and again only those that have changed', async () => {
  const view = await render(list(bills));
  const atFirst = texts();
  expect(atFirst[0]).toBe('Customer 0');
  expect(atFirst.length).toBeLessThan(30);
  news();

  const [first, second, ...others] = bills;
  const changed = [{ id: 300, customer: 'Customer new' }, first!, { ...second!, customer: 'Customer B' }];
  const now = jest.spyOn(performance, 'now').mockReturnValue(performance.now());
  await view.rerender(list([...changed, ...others]));
  // The finger that was on its way to the first row would press another one.
  expect(isIgnored()).toBe(true);
  now.mockRestore();
  expect(news()).toEqual(['Customer new', 'Customer B']);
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
