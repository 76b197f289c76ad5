import { ScanGate } from './scanGate';

/** Shows codes to a new gate, as [milliseconds, code], and answers the moments at which one was taken. */
function takenOf(sightings: [at: number, code: string][]): number[] {
  const gate = new ScanGate();
  return sightings
    .filter(([at, code]) => {
      const isNew = gate.poll(code, at);
      if (isNew) gate.take(code, at);
      return isNew;
    })
    .map(([at]) => at);
}

const held = (code: string, from: number, to: number): [number, string][] =>
  Array.from({ length: (to - from) / 50 + 1 }, (_, index) => [from + index * 50, code]);

test.each<[string, [number, string][], number[]]>([
  ['a code held in view for ten seconds counts once', held('A', 0, 10_000), [0]],
  [
    'out of view for 0.8 s and a second after the take: again',
    [...held('A', 0, 300), [1100, 'A']],
    [0, 1100],
  ],
  ['out of view for 0.5 s only: not again', [...held('A', 0, 600), [1100, 'A']], [0]],
  [
    'back after 0.8 s but within the second: once the second is over',
    [[0, 'A'], ...held('A', 800, 1200)],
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
    // Were the one at 240 noted, the code would have been away for 660 ms only.
    [
      [0, 'A'],
      [240, 'A'],
      [900, 'A'],
      [1000, 'A'],
    ],
    [0, 1000],
  ],
])('%s', (_, sightings, taken) => {
  expect(takenOf(sightings)).toEqual(taken);
});

test('forgets codes of a minute ago once there are many, and everything at a reset', () => {
  const gate = new ScanGate(700, 600_000);
  for (let index = 0; index < 64; index++) gate.take(`old ${index}`, index);
  expect(gate.poll('old 5', 70_000)).toBe(false);
  gate.take('new', 70_500);
  expect(gate.poll('old 6', 71_000)).toBe(true);
  expect(gate.poll('old 5', 71_000)).toBe(false);
  gate.reset();
  expect(gate.poll('old 5', 71_001)).toBe(true);
});
