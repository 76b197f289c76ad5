import { hasNumber, soughtNumbers } from '../../foundation/texts/soughtNumbers';
import type { PurchaseParty } from '../purchaseRecords';
import { cleanText, nameScorer } from './nameMatcher';

/** What three letters find, and the score that a name which only sounds alike has to reach. */
const LEAST_LETTERS = 3;
const LEAST_DIGITS = 4;
const LEAST_SCORE = 50;

function scorerOf(search: string, parties: PurchaseParty[]): (party: PurchaseParty) => number {
  const wanted = cleanText(search);
  const numbers = soughtNumbers(search).filter(({ length }) => length >= LEAST_DIGITS);
  const likeness = nameScorer(search, parties);
  return ({ name, city, gstin, mobile }) => {
    if (cleanText([name, city, gstin].join(' ')).includes(wanted)) return 100;
    if (hasNumber(mobile, numbers)) return 100;
    return wanted.length >= LEAST_LETTERS ? likeness(name) : 0;
  };
}

/** Parties by name, town, GST number or mobile, the best match first. Names may be spelt roughly. */
export function foundParties(parties: PurchaseParty[], search: string): PurchaseParty[] {
  if (!cleanText(search)) return parties;
  const scoreOf = scorerOf(search, parties);
  return parties
    .map((party) => ({ party, score: scoreOf(party) }))
    .filter(({ score }) => score >= LEAST_SCORE)
    .sort((one, other) => other.score - one.score)
    .map(({ party }) => party);
}
