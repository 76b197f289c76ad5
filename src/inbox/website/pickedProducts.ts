import { num } from '../../foundation/texts/numbers';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import type { WebsiteCardRequest } from './websiteCards';

/** A product picked for a website visitor, with grade, weight and quantity. */
export type PickedProduct = ReturnType<typeof pickOf>;

/** The website shows at most this many products on a card. */
const MAX_PICKS = 10;
export const MAX_PIECES = 50;

function pickOf(product: CatalogProduct) {
  const { qualities, packs } = product;
  const grade =
    qualities.find(({ is_default }) => is_default) ??
    qualities.find(({ stock = 0 }) => stock > 0) ??
    qualities[0];
  const pack = packs.find(({ is_default }) => is_default) ?? packs[0];
  return {
    product,
    /** 0 for a product without grades. */
    gradeId: num(grade?.id),
    /** Weight of the pack; 0 for a product without packs. */
    grams: pack?.weight_grams ?? 0,
    qty: 1,
  };
}

/** Adds a product to the picks, or removes it. */
export function toggleProduct(picks: PickedProduct[], product: CatalogProduct): PickedProduct[] {
  const others = picks.filter((pick) => pick.product.id !== product.id);
  if (others.length < picks.length) return others;
  return picks.length < MAX_PICKS ? [...picks, pickOf(product)] : picks;
}

export const productsCard = (picks: PickedProduct[]): WebsiteCardRequest => ({
  type: 'products',
  product_ids: picks.map(({ product }) => num(product.id)),
});

/** A cart that the visitor can order with one tap. */
export const cartCard = (picks: PickedProduct[]): WebsiteCardRequest => ({
  type: 'staff_cart',
  items: picks.map(({ product, gradeId, grams, qty }) => ({
    product_id: num(product.id),
    ...(gradeId && { quality_id: gradeId }),
    ...(grams && { grams }),
    qty,
    name: product.name,
  })),
});
