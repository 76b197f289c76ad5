import { count } from '../../ads/kit/adLabels';

/** "1,04,000 orders", "1 order". */
export const countWithNoun = (number: number, singular: string): string =>
  `${count(number)} ${singular}${number === 1 ? '' : 's'}`;
