import { useFound } from '../../foundation/data/useFound';
import { askedFor } from '../../foundation/texts/soughtNumbers';
import { listParties } from '../../parties/partiesClient';

const DEBOUNCE_MS = 300;
const MIN_LETTERS = 2;

/** Searches the shop's customers for the typed text. Chats are searched separately. */
export function useFoundCustomers(typed: string) {
  const text = askedFor(typed);
  const query = text.length < MIN_LETTERS ? '' : text;
  return useFound(query, DEBOUNCE_MS, listParties);
}
