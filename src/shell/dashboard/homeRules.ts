/** How the owner's figures are read: comparison and shares. */
type Comparison = { text: string; up: boolean };

/** Today against yesterday; nothing to say when neither day sold anything. */
export function salesComparison(today: number, yesterday: number): Comparison | null {
  if (yesterday <= 0) return today > 0 ? { text: 'First sales today', up: true } : null;
  const change = Math.round(((today - yesterday) / yesterday) * 100);
  const up = change >= 0;
  return { text: `${up ? '+' : ''}${change}% vs yesterday`, up };
}

/** Each value's share of all in whole percent. */
export function percentages(values: number[]): number[] {
  const total = values.reduce((sum, value) => sum + value, 0);
  return values.map((value) => (total > 0 ? Math.round((value / total) * 100) : 0));
}

export const greetingAt = (hour: number): string =>
  hour < 12 ? 'Good Morning' : hour < 17 ? 'Good Afternoon' : 'Good Evening';
