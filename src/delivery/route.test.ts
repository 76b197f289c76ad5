import fc from 'fast-check';
import type { GeoPosition } from '../foundation/links/outsideLinks';
import { kmBetween } from '../foundation/links/position';
import { bestOrder, routeKm } from './route';

const SHOP = { lat: 18.5145, lng: 73.8512 };
const at = (id: string, lat?: number, lng?: number) => ({ id, lat, lng });
const [A, B, C] = [at('A', 18.52, 73.85), at('B', 18.53, 73.85), at('C', 18.54, 73.85)];
const X = at('X');
const Y = at('Y', 0, 73.85);

test('the length goes from pin to pin, without the way back', () => {
  expect(kmBetween({ lat: 18, lng: 73 }, { lat: 19, lng: 73 })).toBeCloseTo(111.19, 1);
  expect(routeKm(SHOP, [A, X, C])).toBeCloseTo(
    kmBetween(SHOP, A as GeoPosition) + kmBetween(A as GeoPosition, C as GeoPosition),
  );
  expect(routeKm(SHOP, [X, Y])).toBe(0);
});

test.each([
  ['those without a pin come last, in their order', [X, C, Y, A], [A, C, X, Y]],
  ['one with a pin is enough to come first', [X, B], [B, X]],
  ['equally near ones stay in their order', [at('2', 18.5, 73.8), at('1', 18.5, 73.8)], null],
  ['none', [], []],
])('%s', (_name, stops, best) => {
  const before = [...stops];
  expect(bestOrder(SHOP, stops)).toEqual(best ?? stops);
  expect(stops).toEqual(before);
});

test('the best order has every stop once, and reversing any part of it makes it no shorter', () => {
  const place = fc.record({
    lat: fc.double({ min: 18.4, max: 18.6, noNaN: true }),
    lng: fc.double({ min: 73.7, max: 73.95, noNaN: true }),
  });
  fc.assert(
    fc.property(fc.array(place, { minLength: 2, maxLength: 12 }), (stops) => {
      const best = bestOrder(SHOP, stops);
      expect(new Set(best)).toEqual(new Set(stops));
      const km = routeKm(SHOP, best);
      best.forEach((_, from) =>
        best.slice(from + 1).forEach((__, more) => {
          const to = from + more + 2;
          const turned = [...best.slice(0, from), ...best.slice(from, to).toReversed(), ...best.slice(to)];
          expect(routeKm(SHOP, turned)).toBeGreaterThan(km - 0.0011);
        }),
      );
    }),
    { numRuns: 60 },
  );
});
