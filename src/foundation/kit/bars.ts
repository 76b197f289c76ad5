const LOWEST_BAR = 4;
const HEADROOM = 8;

/** The heights of the bars, with some room above the highest. A day without sales still has a low bar. */
export function barHeights(data: number[], height: number): number[] {
  const highest = Math.max(1, ...data);
  return data.map((value) => Math.max(LOWEST_BAR, (value / highest) * (height - HEADROOM)));
}

/**
 * The text under each bar. If there are more than ten bars, only about six have a text, and the last one always
 * does. "5 Dec" is shortened to "5".
 */
export function barLabels(labels: string[], bars: number): string[] {
  const step = bars <= 10 ? 1 : Math.ceil(bars / 6);
  return labels.map((label, index) =>
    index % step === 0 || index === labels.length - 1 ? (label.split(' ')[0] ?? '') : '',
  );
}
