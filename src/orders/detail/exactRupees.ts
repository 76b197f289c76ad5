/** An amount with both its paise, as an order's sheet and its messages write it: "₹1450.00". */
export const exactRupees = (amount: number): string => `₹${amount.toFixed(2)}`;
