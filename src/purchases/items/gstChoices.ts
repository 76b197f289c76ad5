export const GST_CHOICES = [0, 5, 12, 18].map((rate) => ({ key: rate, text: `${rate}%` }));
