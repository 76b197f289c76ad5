import { each, inParts } from './inParts';

test('long work leaves room for others and ends with what it makes', async () => {
  let others = 0;
  const timer = setInterval(() => others++);
  const busy = (one: number): number => {
    const end = performance.now() + 2;
    while (performance.now() < end);
    return one * 2;
  };
  const made = await inParts(each([...Array(80).keys()], busy));
  clearInterval(timer);
  expect(made[79]).toBe(158);
  expect(others).toBeGreaterThan(2);
});
