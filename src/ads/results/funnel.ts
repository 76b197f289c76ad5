import type { AdsPilotState } from '../adsRecords';
import { monthSales } from '../monthSales';

type FunnelStep = {
  label: string;
  value: number;
  /** How much of the track its bar takes, in percent. */
  length: number;
  /** How many of the step before came this far; empty where there is nothing to compare. */
  share: string;
};

function shareOf(value: number, before: number | undefined): string {
  if (!before) return '';
  const share = (value / before) * 100;
  return `${share < 1 ? Math.round(share * 10) / 10 : Math.round(share)}%`;
}

/** From those who saw an ad to those who ordered. */
export function funnelSteps(pilot: Pick<AdsPilotState, 'funnel' | 'totals'>): FunnelStep[] {
  const { funnel, totals } = pilot;
  const steps: [string, number][] = [
    ['Ad dekhi', funnel.views],
    ['Click kiya', funnel.clicks],
    ['Product page khola', Math.max(funnel.siteVisits, totals.visits)],
    ['Cart mein daala', totals.carts],
    ['Order kiya', monthSales(pilot).orders],
  ];
  const scale = Math.max(1, funnel.views);
  return steps.map(([label, value], nth) => ({
    label,
    value,
    length: value ? Math.min(100, Math.max(2, (value / scale) * 100)) : 0,
    share: shareOf(value, steps[nth - 1]?.[1]),
  }));
}
