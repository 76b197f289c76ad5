const LOWEST_BAR = 4;
const HEADROOM = 8;

/** Bars that end below the chart's top, and show a day without sales too. */
export function barHeights(data: number[], height: number): number[] {
  const top = Math.max(1, ...data);
  return data.map((value) => Math.max(LOWEST_BAR, (value / top) * (height - HEADROOM)));
}

/** The text under each bar: about six of them when there are many, the last always; "5 Dec" shows its 5. */
export function barLabels(labels: string[], bars: number): string[] {
  const step = bars <= 10 ? 1 : Math.ceil(bars / 6);
  return labels.map((label, position) =>
    position % step === 0 || position === labels.length - 1 ? (label.split(' ')[0] ?? '') : '',
  );
}
