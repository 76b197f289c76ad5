import { rupees } from '../../foundation/texts/amounts';
import { DAY_MS, dayInIndia } from '../../foundation/texts/time';
import { plainQty } from '../godownRows';
import type { Lot } from './lots';

/** Formats a day as DD/MM/YY, the way staff write it; empty if there is none. */
export const shortDay = (day: string): string => {
  const [year = '', month, date] = day.split('-');
  return date ? `${date}/${month}/${year.slice(2)}` : '';
};

/** The quantity received: "4 Bag × 2.5 Kg = 10 Kg". */
export function receivedText({ packUnit, packFactor, packs, qty, unit }: Lot): string {
  const total = `${plainQty(qty)} ${unit}`;
  return packUnit && packFactor > 0 && packs > 0
    ? `${plainQty(packs)} ${packUnit} × ${plainQty(packFactor)} ${unit} = ${total}`
    : total;
}

function leftText({ left, sold, unit, packUnit, packFactor }: Lot): string {
  const gone = `${plainQty(sold)} sold`;
  if (left <= 0) return `Finished · ${gone}`;
  // Rounded down, so that it never shows more bags than there are.
  const packs = Math.floor((left / packFactor) * 10 + 1e-6) / 10;
  const inPacks = packUnit && packFactor > 0 ? ` (≈ ${plainQty(packs)} ${packUnit})` : '';
  return `${plainQty(left)} ${unit}${inPacks} · ${gone}`;
}

/** A lot that expires within this many days should be sold first. */
const SOON_DAYS = 30;

export type Tone = 'good' | 'soon' | 'bad';
export type Fact = { name: string; text: string; tone?: Tone };

function expiryOf({ expiresOn }: Lot, today: string): Fact {
  const days = Math.round((Date.parse(expiresOn) - Date.parse(today)) / DAY_MS);
  const day = shortDay(expiresOn);
  if (days < 0) return { name: 'Expiry', text: `${day} · Expired`, tone: 'bad' };
  if (days <= SOON_DAYS) return { name: 'Expiry', text: `${day} · ${days} days left`, tone: 'soon' };
  return { name: 'Expiry', text: day };
}

/** Everything that is known about a lot, as labelled lines. */
export function lotFacts(lot: Lot, today = dayInIndia()): Fact[] {
  const { supplier, bill, voucher, boughtOn, madeOn, rate, unit, cost, labels, left } = lot;
  const facts: Fact[] = [
    { name: 'Received', text: receivedText(lot) },
    { name: 'Left In Batch', text: leftText(lot), tone: left > 0 ? 'good' : undefined },
    { name: 'Supplier', text: supplier },
    { name: 'Bill', text: bill && voucher ? `${bill} (${voucher})` : bill || voucher },
    { name: 'Bill Date', text: shortDay(boughtOn) },
    { name: 'MFG Date', text: shortDay(madeOn) },
    expiryOf(lot, today),
    { name: 'Sale Rate', text: rate > 0 ? `${rupees(rate)} / ${unit}` : '' },
    { name: 'Cost', text: cost ? `${rupees(cost.rate)} / ${unit} · ${rupees(cost.total)} total` : '' },
    { name: 'Labels Printed', text: labels > 0 ? String(Math.round(labels)) : '' },
  ];
  return facts.filter(({ text }) => text);
}
