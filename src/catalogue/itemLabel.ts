import { joinWithDots } from '../foundation/texts/text';
/** "Kaju Katli · Premium", or only the product's name if it has no grade. */
export const itemLabel = (item: { product_name: string; quality_name: string }): string =>
  joinWithDots(item.product_name, item.quality_name);

/** Up to two initials, shown in place of a missing product photo. */
export const productInitials = (name: string): string =>
  name
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => word.charAt(0).toUpperCase())
    .join('');
