/** A product with its grade, which many have none of. */
export const itemLabel = (item: { product_name: string; quality_name: string }): string =>
  [item.product_name, item.quality_name].filter(Boolean).join(' · ');
