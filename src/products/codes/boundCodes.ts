import type { BoundCode, PackVariation, ProductDetail, ProductGrade } from '../productRecords';
import type { CodeTarget } from '../productWrites';

/** The pack, grade or product that a barcode is being assigned to. */
export type BarcodeTarget = {
  /** Full name, shown in the camera and in the final message. */
  label: string;
  note?: string;
  /** The current barcode; empty for none. */
  code: string;
  /** Missing for the product itself. */
  to?: CodeTarget & { quality_id: number };
};

/** All barcodes of a product. `batches` is the back office's word for the codes that are bound to packs and grades. */
export type ProductBarcodes = Pick<ProductDetail, 'variations' | 'qualities' | 'batches'> & {
  /** The product's own barcode; empty for none. */
  master: string;
};

export const packTitle = ({ label, weight_grams }: PackVariation): string => label || `${weight_grams}g`;

/**
 * The barcode of a pack. If the product has no other pack, this may also be a code that is bound to the pack's grade,
 * or the only bound code of the product.
 */
export function packBarcode(pack: PackVariation, { variations, batches }: ProductBarcodes): string {
  const withBarcode = batches.filter(({ barcode }) => barcode);
  const own = withBarcode.find(({ variation_id }) => variation_id === pack.id);
  const only =
    variations.length === 1 &&
    (batches.length === 1
      ? withBarcode[0]
      : withBarcode.find(({ quality_id }) => quality_id === pack.quality_id));
  return pack.barcode || (own ?? (only || undefined))?.barcode || '';
}

export const gradeBarcode = ({ id }: ProductGrade, { batches }: ProductBarcodes): string =>
  batches.find(({ barcode, quality_id, variation_id }) => barcode && quality_id === id && !variation_id)
    ?.barcode ?? '';

/** The product's own barcode or, if it has none, the first one of its packs and grades. */
export const shownProductBarcode = ({ master, batches }: ProductBarcodes): string =>
  master || (batches[0]?.barcode ?? '');

/**
 * Returns the codes as they are after `barcode` was assigned to the target. An empty `barcode` removes the old one.
 * `batches` are the codes in the back office's answer, if it has sent any.
 */
export function withAssignedBarcode(
  codes: ProductBarcodes,
  { to }: BarcodeTarget,
  barcode: string,
  batches?: BoundCode[],
): ProductBarcodes {
  if (!to) {
    // If a product has a single pack, the product's own barcode is also the barcode of that pack.
    const variations =
      codes.variations.length === 1
        ? codes.variations.map((pack) => ({ ...pack, barcode }))
        : codes.variations;
    return { ...codes, variations, master: barcode, batches: batches ?? codes.batches };
  }
  const { quality_id, variation_id = 0 } = to;
  const others = codes.batches.filter(
    (one) => one.variation_id !== variation_id || (!variation_id && one.quality_id !== quality_id),
  );
  return {
    ...codes,
    batches: batches ?? (barcode ? [...others, { barcode, quality_id, variation_id }] : others),
    variations: codes.variations.map((pack) => (pack.id === variation_id ? { ...pack, barcode } : pack)),
  };
}
