import { count } from '../../ads/kit/adLabels';

/** "1,04,000 orders", "1 order". */
export const counted = (number: number, one: string): string =>
  `${count(number)} ${one}${number === 1 ? '' : 's'}`;
