/** Parses the cart of a sale, which the app sends as JSON. */
export const parseCart = <Line>({ cart }: { cart?: string }): Line[] => JSON.parse(cart || '[]') as Line[];
