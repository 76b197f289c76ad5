import type { CatalogBank } from '../foundation/records/catalogRecords';
import { isRecent } from '../foundation/texts/time';
import { clock } from '../platform/clock';

/** The bank that a payment most likely goes to. */
export const firstBank = (banks: CatalogBank[]): CatalogBank | undefined =>
  banks.find(({ show_qr, upi_id }) => show_qr && upi_id) ?? banks.find(({ upi_id }) => upi_id) ?? banks[0];

/** As long as this a customer may be paying with the code that was held out. */
const PAYING_MS = 10 * 60_000;

let shown = { id: 0, at: -Infinity };

/** Somebody holds out a bank's code. */
export function noteShown({ id }: CatalogBank): void {
  shown = { id, at: clock.now() };
}

/** The bank that a customer has just paid by UPI. */
export const paidBank = (banks: CatalogBank[]): CatalogBank | undefined =>
  banks.find(({ id }) => id === shown.id && isRecent(shown.at, PAYING_MS)) ?? firstBank(banks);
