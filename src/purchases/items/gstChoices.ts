/** The GST rates that can be chosen for a product. */
export const GST_CHOICES = [0, 5, 12, 18].map((rate) => ({ key: rate, text: `${rate}%` }));
