import type { Customer } from '../saleRecords';

/** What the counter writes when nobody gave a name: "Guest", or "Customer" and the mobile's last digits. */
const NO_NAME = /^(guest|customer \d{1,4})?$/i;

/** The fields that say something. */
const saidBy = (customer: Customer): Partial<Customer> =>
  Object.fromEntries(
    Object.entries(customer).filter(([field, value]) =>
      field === 'name'
        ? !NO_NAME.test(String(value ?? '').trim())
        : value !== undefined && value !== null && value !== '',
    ),
  );

/**
 * The one rule by which a customer's record takes new data. The newer record wins, except that one
 * typed at the counter (without an id of the back office) only fills what the back office left open.
 */
export function mergeCustomer(stored: Customer, fresh: Customer): Customer {
  const onlyFills = fresh.id <= 0 && stored.id > 0;
  return onlyFills ? { ...fresh, ...saidBy(stored) } : { ...stored, ...saidBy(fresh) };
}
