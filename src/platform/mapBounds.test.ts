/*
 * Checks the rectangle around a place, the limit for covered edges and the snapping to a target.
 */
import { boundsOfPlaces, limitInsets, snapToTarget } from './mapBounds';

test('one place is shown with its neighbourhood, and covered edges never take up the whole map', () => {
  const { north, south } = boundsOfPlaces([{ lat: 18.5, lng: 73.8 }]);
  expect(north - south).toBeCloseTo(0.006);
  const edges = { top: 110, right: 50, bottom: 280, left: 50 };
  expect(limitInsets(edges, { width: 390, height: 800 })).toEqual(edges);
  const lying = limitInsets(edges, { width: 800, height: 300 });
  // 110 + 280 = 390 is more than 80 % of 300, so both edges shrink by 240 / 390.
  expect(lying.top + lying.bottom).toBeCloseTo(240);
});

test('a map reports exactly the place that it was moved to, or where somebody has dragged it', () => {
  const sentTo = { lat: 18.5145, lng: 73.8512 };
  // The tolerance is 0.006 / 300 = 0.00002 degrees; `toBe` demands the very object that was
  // passed.
  expect(snapToTarget({ lat: 18.514503, lng: 73.851198 }, sentTo, 0.006)).toBe(sentTo);
  const moved = { lat: 18.5147, lng: 73.8512 };
  expect(snapToTarget(moved, sentTo, 0.006)).toBe(moved);
});
