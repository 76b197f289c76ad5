/** How the owner's figures are read: comparison, bars, labels and shares. */
type Comparison = { text: string; up: boolean };

/** Today against yesterday; nothing to say when neither day sold anything. */
export function salesComparison(today: number, yesterday: number): Comparison | null {
  if (yesterday <= 0) return today > 0 ? { text: 'First sales today', up: true } : null;
  const change = Math.round(((today - yesterday) / yesterday) * 100);
  const up = change >= 0;
  return { text: `${up ? '+' : ''}${change}% vs yesterday`, up };
}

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

/** Each value's share of all in whole percent. */
export function percentages(values: number[]): number[] {
  const total = values.reduce((sum, value) => sum + value, 0);
  return values.map((value) => (total > 0 ? Math.round((value / total) * 100) : 0));
}

export const greetingAt = (hour: number): string =>
  hour < 12 ? 'Good Morning' : hour < 17 ? 'Good Afternoon' : 'Good Evening';
