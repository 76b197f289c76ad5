/** An amount with its paise, for example "₹1450.00", as used on an order's page and in messages. */
export const exactRupees = (amount: number): string => `₹${amount.toFixed(2)}`;
