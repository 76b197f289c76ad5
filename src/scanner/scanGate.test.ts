import { ScanGate } from './scanGate';

/**
 * Feeds detections, as [milliseconds, code], to a new gate. Returns the times at which a code was accepted.
 */
function acceptedTimes(sightings: [at: number, code: string][]): number[] {
  const gate = new ScanGate();
  return sightings
    .filter(([at, code]) => {
      const isNew = gate.poll(code, at);
      if (isNew) gate.take(code, at);
      return isNew;
    })
    .map(([at]) => at);
}

const detectedFromTo = (code: string, from: number, to: number): [number, string][] =>
  Array.from({ length: (to - from) / 50 + 1 }, (_, index) => [from + index * 50, code]);

test.each<[string, [number, string][], number[]]>([
  ['a code held in view for ten seconds counts once', detectedFromTo('A', 0, 10_000), [0]],
  [
    'out of view for 0.8 s and a second after the take: again',
    [...detectedFromTo('A', 0, 300), [1100, 'A']],
    [0, 1100],
  ],
  ['out of view for 0.5 s only: not again', [...detectedFromTo('A', 0, 600), [1100, 'A']], [0]],
  [
    'back after 0.8 s but within the second: once the second is over',
    [[0, 'A'], ...detectedFromTo('A', 800, 1200)],
    [0, 1000],
  ],
  [
    'another code has to wait 250 ms',
    [
      [0, 'A'],
      [100, 'B'],
      [249, 'B'],
      [250, 'B'],
    ],
    [0, 250],
  ],
  [
    'a sighting right after a take is not even noted',
    // If the detection at 240 ms counted, the code would have been out of view for only 660 ms, which is too short.
    [
      [0, 'A'],
      [240, 'A'],
      [900, 'A'],
      [1000, 'A'],
    ],
    [0, 1000],
  ],
])('%s', (_, sightings, taken) => {
  expect(acceptedTimes(sightings)).toEqual(taken);
});

test('forgets codes older than a minute once there are many, and all codes on reset', () => {
  const gate = new ScanGate(700, 600_000);
  for (let index = 0; index < 64; index++) gate.take(`old ${index}`, index);
  expect(gate.poll('old 5', 70_000)).toBe(false);
  gate.take('new', 70_500);
  expect(gate.poll('old 6', 71_000)).toBe(true);
  expect(gate.poll('old 5', 71_000)).toBe(false);
  gate.reset();
  expect(gate.poll('old 5', 71_001)).toBe(true);
});
