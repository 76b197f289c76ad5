import { useDebouncedSearch } from '../../foundation/data/useDebouncedSearch';
import { backOfficeSearchText } from '../../foundation/texts/mobileSearch';
import { listParties } from '../../parties/partiesClient';

const DEBOUNCE_MS = 300;
const MIN_LETTERS = 2;

/** Searches the shop's customers for the typed text. Chats are searched separately. */
export function useCustomerSearch(typed: string) {
  const text = backOfficeSearchText(typed);
  const query = text.length < MIN_LETTERS ? '' : text;
  return useDebouncedSearch(query, DEBOUNCE_MS, listParties);
}
