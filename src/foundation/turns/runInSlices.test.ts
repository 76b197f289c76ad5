import { mapInSlices, runInSlices } from './runInSlices';

test('long work lets timers run in between and returns its result', async () => {
  let timerCalls = 0;
  const timer = setInterval(() => timerCalls++);
  const busy = (value: number): number => {
    const end = performance.now() + 2;
    while (performance.now() < end);
    return value * 2;
  };
  const doubled = await runInSlices(mapInSlices([...Array(80).keys()], busy));
  clearInterval(timer);
  expect(doubled[79]).toBe(158);
  expect(timerCalls).toBeGreaterThan(2);
});
