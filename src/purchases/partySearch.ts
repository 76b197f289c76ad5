import { digitsOf } from '../foundation/mobile';
import { cleanText, scoreProductName } from './nameMatcher';
import type { PurchaseParty } from './purchaseRecords';

/** What three letters find, and the score that a name which only sounds alike has to reach. */
const LEAST_LETTERS = 3;
const LEAST_DIGITS = 4;
const LEAST_SCORE = 50;

/** People type how a long name begins, and stop there. */
function likenessOf(name: string, search: string): number {
  const beginning = name.split(/\s+/).slice(0, search.trim().split(/\s+/).length).join(' ');
  return Math.max(scoreProductName(search, name), scoreProductName(search, beginning));
}

function scoreOf({ name, city, gstin, mobile }: PurchaseParty, search: string): number {
  const wanted = cleanText(search);
  const digits = digitsOf(search);
  if (cleanText([name, city, gstin].join(' ')).includes(wanted)) return 100;
  if (digits.length >= LEAST_DIGITS && digitsOf(mobile).includes(digits)) return 100;
  return wanted.length >= LEAST_LETTERS ? likenessOf(name, search) : 0;
}

/** Parties by name, town, GST number or mobile, the best match first. Names may be spelt roughly. */
export function foundParties(parties: PurchaseParty[], search: string): PurchaseParty[] {
  if (!cleanText(search)) return parties;
  return parties
    .map((party) => ({ party, score: scoreOf(party, search) }))
    .filter(({ score }) => score >= LEAST_SCORE)
    .sort((one, other) => other.score - one.score)
    .map(({ party }) => party);
}
