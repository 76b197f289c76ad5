type Comparison = { text: string; up: boolean };

/** Compares today's sales with yesterday's; null if there were none on either day. */
export function salesComparison(today: number, yesterday: number): Comparison | null {
  if (yesterday <= 0) return today > 0 ? { text: 'First sales today', up: true } : null;
  const change = Math.round(((today - yesterday) / yesterday) * 100);
  const up = change >= 0;
  return { text: `${up ? '+' : ''}${change}% vs yesterday`, up };
}

/** Each value's share of the total, in whole percent. Negative values count as zero. */
export function percentShares(values: number[]): number[] {
  const parts = values.map((value) => Math.max(0, value));
  const total = parts.reduce((sum, part) => sum + part, 0);
  return parts.map((part) => (total > 0 ? Math.round((part / total) * 100) : 0));
}

export const greetingAt = (hour: number): string =>
  hour < 12 ? 'Good Morning' : hour < 17 ? 'Good Afternoon' : 'Good Evening';
