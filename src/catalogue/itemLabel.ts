import { dotted } from '../foundation/texts/text';
/** A product with its grade, which many have none of. */
export const itemLabel = (item: { product_name: string; quality_name: string }): string =>
  dotted(item.product_name, item.quality_name);

/** Stands where there is no picture of it. */
export const productInitials = (name: string): string =>
  name
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => word.charAt(0).toUpperCase())
    .join('');
