import type { AdsPilotState } from '../adsRecords';
import { monthSales } from '../monthSales';

type FunnelStep = {
  label: string;
  value: number;
  /** The length of the bar in percent. */
  length: number;
  /**
   * The share of the people at the previous step who came this far, for example "3%"; empty if there were
   * none.
   */
  share: string;
};

function shareOf(value: number, before: number | undefined): string {
  if (!before) return '';
  const share = (value / before) * 100;
  return `${share < 1 ? Math.round(share * 10) / 10 : Math.round(share)}%`;
}

/** The steps from seeing an ad to placing an order, with the number of people at each. */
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
