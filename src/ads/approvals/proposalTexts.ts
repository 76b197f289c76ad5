import { formatIndianNumber } from '../../foundation/texts/numbers';
import { readServerTime } from '../../foundation/texts/time';
import { rupeesOrDash } from '../kit/adLabels';
import type { AdProposal } from './approvalsClient';
import { lookupTable } from '../../foundation/texts/lookupTable';

const HOUR_MS = 3_600_000;

const KINDS: Record<string, string> = lookupTable({
  new_campaign: 'New Ad',
  budget_raise: 'Budget Increase',
  resume: 'Restart Ad',
});

export const proposalKindLabel = ({ kind }: Pick<AdProposal, 'kind'>): string =>
  KINDS[kind] ?? 'New Creative';

/** The question before a proposal is published, with what it will cost. */
export function publishQuestion({ kind, subject, perDay, dailyBudget }: AdProposal): string {
  const effect =
    kind === 'new_campaign'
      ? `${rupeesOrDash(perDay)} per day — about ${rupeesOrDash(perDay * 30)} over 30 days.\n\nIt goes live on Meta now.`
      : `Budget changes to ${rupeesOrDash(dailyBudget)} per day.`;
  return `${subject}\n\n${effect}`;
}

export function expiryLabel({ expiresAt }: Pick<AdProposal, 'expiresAt'>, now: number): string {
  const hours = Math.floor(((readServerTime(expiresAt)?.getTime() ?? 0) - now) / HOUR_MS);
  return hours > 0 ? `Expires in ${hours} hours — prices and stock move.` : 'Expiring now.';
}

/** The host of a URL, for example "www.example.com". */
export const urlHost = (address: string): string => address.replace(/^https?:\/\//i, '').split('/')[0] ?? '';

/** The figures behind a proposal, each with its name. */
export function proposalFigures({ why }: Pick<AdProposal, 'why'>): [name: string, value: string][] {
  const { stockKg, sold, repeatBuyers, pricePerKg, packs, lastWeek, budget } = why;
  const rows: [string, string | false | null | 0][] = [
    ['In Stock', stockKg !== null && `${stockKg.toFixed(1)} kg`],
    [
      'Sold In 90 Days',
      sold &&
        `${formatIndianNumber(sold.units, 0)} units · ${rupeesOrDash(sold.revenue)} · ${formatIndianNumber(sold.bills)} bills`,
    ],
    ['Repeat Buyers', repeatBuyers !== null && formatIndianNumber(repeatBuyers)],
    ['Price', pricePerKg && `${rupeesOrDash(pricePerKg)}/kg`],
    ['Packs', packs.map(({ label, price }) => `${label} ${rupeesOrDash(price)}`).join(' · ')],
    [
      'Last 7 Days',
      lastWeek && `${rupeesOrDash(lastWeek.spend)} spent · ${formatIndianNumber(lastWeek.results)} results`,
    ],
    ['Budget', budget && `${rupeesOrDash(budget.now)} → ${rupeesOrDash(budget.proposed)} per day`],
  ];
  return rows.filter((row): row is [string, string] => !!row[1]);
}
