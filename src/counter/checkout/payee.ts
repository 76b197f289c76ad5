import { FALLBACK_UPI_ID } from '../../foundation/config';
import type { CatalogBank } from '../../foundation/records/catalogRecords';

/** The bank account that is preselected for payments. */
export const preselectedBank = (banks: CatalogBank[]): CatalogBank | undefined =>
  banks.find(({ show_qr, upi_id }) => show_qr && upi_id) ?? banks.find(({ upi_id }) => upi_id) ?? banks[0];

export type Payee = { upiId: string; name: string };

/**
 * The UPI id and name for a payment. A bank without a UPI id is not named, because the money goes to the
 * fallback account.
 */
export const upiPayee = (bank: CatalogBank | undefined, fallback = FALLBACK_UPI_ID): Payee =>
  bank?.upi_id
    ? { upiId: bank.upi_id, name: bank.bank_name || 'UPI Payment' }
    : { upiId: fallback, name: 'UPI Payment' };

/** The bank accounts that customers can pay into by UPI. */
export const payableBanks = (banks: readonly CatalogBank[], fallback = FALLBACK_UPI_ID): CatalogBank[] =>
  banks.filter((bank) => upiPayee(bank, fallback).upiId);
