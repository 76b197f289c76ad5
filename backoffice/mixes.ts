import type { Product } from './catalogue.ts';

export type MixRow = {
  id: number;
  name: string;
  scope: string;
  /** The customer's number; empty for the shop's own mixes. */
  mobile: string;
  items: { product_id: number; quality_id: number; pcs: number }[];
  use_count: number;
  last_used_at: string;
};

const HOUSE_BOXES: Record<string, Record<string, number>> = {
  'Diwali Box 500g': { 'Kaju Katli': 8, 'Motichoor Ladoo': 3, 'Besan Ladoo': 3, 'Kesar Peda': 5 },
  'Shagun 11 Pieces': { 'Badam Katli': 3, 'Pista Barfi': 3, 'Milk Cake': 3, 'Kaju Roll': 2 },
};

/** The shop's own mixes, which exist from the start. */
export const houseMixes = (products: readonly Product[]): MixRow[] =>
  Object.entries(HOUSE_BOXES).map(([name, sweets], index) => ({
    id: 31 + index,
    name,
    scope: 'shop',
    mobile: '',
    items: products.flatMap((product) => {
      const pcs = sweets[product.name];
      const [grade] = product.grades;
      return pcs && grade ? [{ product_id: product.id, quality_id: grade.id, pcs }] : [];
    }),
    use_count: 18 - index * 11,
    last_used_at: '2026-01-12 18:20:00',
  }));
