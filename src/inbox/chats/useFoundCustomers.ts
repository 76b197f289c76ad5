import { useFound } from '../../foundation/data/useFound';
import { askedFor } from '../../foundation/texts/soughtNumbers';
import { listParties } from '../../parties/partiesClient';

const PAUSE_MS = 300;
const FEWEST_LETTERS = 2;

/** The shop's customers whom the typed text finds. Chats are found without them. */
export function useFoundCustomers(typed: string) {
  const text = askedFor(typed);
  const query = text.length < FEWEST_LETTERS ? '' : text;
  return useFound(query, PAUSE_MS, listParties);
}
