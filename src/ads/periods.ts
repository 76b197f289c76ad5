import type { AdsRange } from './pilotClient';

/** The periods that can be chosen for the figures. */
export const AD_PERIODS: { key: AdsRange; text: string }[] = [
  { key: 'today', text: 'Aaj' },
  { key: 'last_7d', text: '7 Din' },
  { key: 'last_30d', text: '30 Din' },
  { key: 'this_month', text: 'Is Mahine' },
];
