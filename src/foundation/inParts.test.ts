import { each, inParts } from './inParts';
import { jsonInParts } from './jsonInParts';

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

test('a long text is the same as one made in one go', async () => {
  const rows = Array.from({ length: 250 }, (_, id) => ({ id, name: `"Kaju" ${id}`, none: undefined }));
  const data = {
    at: 5,
    none: undefined,
    'a "b"': null,
    few: [1, undefined],
    rows,
    deep: { rows: [...rows, undefined] },
  };
  expect(await inParts(jsonInParts(data))).toBe(JSON.stringify(data));
  expect(await inParts(jsonInParts([]))).toBe('[]');
});
