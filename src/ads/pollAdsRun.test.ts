/*
 * Runs `pollUntil` on fake timers, so hours of polling pass at once, and counts the requests to
 * see when it stops.
 */
import { pollUntil } from './pollAdsRun';

afterEach(() => jest.useRealTimers());

/**
 * A day in milliseconds, 86,400,000. The longest poll here needs 299 waits of 1300 ms, about 389
 * seconds, so it ends well within this time.
 */
const EVER = 24 * 3_600_000;

test('polling goes on after a failed request, but not for ever', async () => {
  jest.useFakeTimers();
  const answers = [null, 'running', 'done'];
  // `null` and an emptied list both turn into a rejected request.
  const look = jest.fn(async () => answers.shift() ?? Promise.reject(new Error('No line')));
  const looking = { everyMs: 1300, isLeft: () => false };
  const isOver = (seen: string): boolean => seen === 'done';
  const found = pollUntil(look, isOver, looking);
  await jest.advanceTimersByTimeAsync(EVER);
  expect(await found).toBe('done');
  expect(look).toHaveBeenCalledTimes(3);

  const never = pollUntil(look, isOver, looking);
  await jest.advanceTimersByTimeAsync(EVER);
  expect(await never).toBeNull();
  // The 3 earlier requests plus the default limit of 300, all of which failed.
  expect(look).toHaveBeenCalledTimes(303);
});

test('polling ends when the page is left', async () => {
  jest.useFakeTimers();
  let isLeft = false;
  const look = jest.fn(async () => 'running');
  const found = pollUntil(look, () => false, { everyMs: 1300, isLeft: () => isLeft });
  await jest.advanceTimersByTimeAsync(2000);
  isLeft = true;
  // The requests went out at 0 and 1300 ms. The wait that ends at 2600 ms finds the page left and
  // sends no third one.
  await jest.advanceTimersByTimeAsync(EVER);
  expect(await found).toBeNull();
  expect(look).toHaveBeenCalledTimes(2);
});
