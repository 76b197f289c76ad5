export type Customer = {
  /** Positive for a customer of the back office, negative for one that exists only on this phone. */
  id: number;
  name: string;
  mobile: string;
  /** Positive if the customer owes the shop, negative if the shop holds an advance. */
  credit_balance: number;
  is_vip?: boolean;
  segment?: string;
  address?: string;
  city?: string;
  state?: string;
  pincode?: string;
  gstin?: string;
  lat?: number;
  lng?: number;
};

/**
 * How a bill or payment changes what its customer owes: negative if money came in. Counter bills give no `id`, only
 * the mobile.
 */
export type DuesChange = { id?: number; mobile: string; rupees: number };

/** The walk-in customer. */
export const GUEST_CUSTOMER: Customer = { id: 0, name: 'Guest', mobile: '', credit_balance: 0 };
