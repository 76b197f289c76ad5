/** The lines of the cart that the app has sent, as far as their reader looks at them. */
export const cartIn = <Line>({ cart }: { cart?: string }): Line[] => JSON.parse(cart || '[]') as Line[];
