export type Customer = {
  /** Above 0 for a customer of the back office, negative for one that only this phone knows. */
  id: number;
  name: string;
  mobile: string;
  /** Above 0 the customer owes the shop, below 0 the shop holds an advance. */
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

/** What a bill or a payment changes in what its customer owes: below 0 where money came in. A bill knows no id. */
export type DuesChange = { id?: number; mobile: string; rupees: number };

/** The walk-in customer. */
export const GUEST_CUSTOMER: Customer = { id: 0, name: 'Guest', mobile: '', credit_balance: 0 };
