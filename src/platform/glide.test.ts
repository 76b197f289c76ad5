/*
 * Runs glides on fake timers to check where they end and that no timer outlives them.
 */
import { GLIDE_MS, glideBetween } from './glide';
import type { Place } from './mapBounds';

const HERE = { lat: 18.5, lng: 73.8 };
const THERE = { lat: 18.6, lng: 73.8 };

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a marker slows down, stops exactly at its new position, and can be stopped earlier', () => {
  const seen: Place[] = [];
  glideBetween(HERE, THERE, (place) => seen.push(place));
  jest.advanceTimersByTime(GLIDE_MS / 2);
  // Half the time leaves (1 - 0.5)² = 0.25 of the way: 18.6 - 0.1 × 0.25 = 18.575.
  expect(seen.at(-1)!.lat).toBeCloseTo(18.575);
  jest.advanceTimersByTime(GLIDE_MS);
  expect(seen.at(-1)).toEqual(THERE);
  expect(jest.getTimerCount()).toBe(0);

  const stop = glideBetween(THERE, HERE, (place) => seen.push(place));
  // Equal coordinates in another object start no timer, so stopping the first glide leaves none.
  glideBetween(HERE, { ...HERE }, () => seen.push(HERE));
  stop();
  expect(jest.getTimerCount()).toBe(0);
  expect(seen.at(-1)).toEqual(THERE);
});
