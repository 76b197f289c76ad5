import type { BoundCode, PackVariation, ProductDetail, ProductGrade } from '../productRecords';
import type { CodeTarget } from '../productWrites';

/** What somebody is about to bind a code to. */
export type Target = {
  /** Names it in full, for the camera and the message at the end. */
  label: string;
  note?: string;
  /** The code that it has now. */
  code: string;
  /** None for the product itself. */
  to?: CodeTarget & { quality_id: number };
};

export type Codes = Pick<ProductDetail, 'variations' | 'qualities' | 'batches'> & {
  /** The product's own code; empty for none. */
  master: string;
};

export const packTitle = ({ label, weight_grams }: PackVariation): string => label || `${weight_grams}g`;

/** The code that sells a pack. With a single pack there is no doubt whose a product's only code is. */
export function codeOfPack(pack: PackVariation, { variations, batches }: Codes): string {
  const coded = batches.filter(({ barcode }) => barcode);
  const own = coded.find(({ variation_id }) => variation_id === pack.id);
  const only =
    variations.length === 1 &&
    (batches.length === 1 ? coded[0] : coded.find(({ quality_id }) => quality_id === pack.quality_id));
  return pack.barcode || (own ?? (only || undefined))?.barcode || '';
}

export const codeOfGrade = ({ id }: ProductGrade, { batches }: Codes): string =>
  batches.find(({ barcode, quality_id, variation_id }) => barcode && quality_id === id && !variation_id)
    ?.barcode ?? '';

/** The product's own code or, as long as it has none, the first that is bound to anything of it. */
export const shownMaster = ({ master, batches }: Codes): string => master || (batches[0]?.barcode ?? '');

/** The codes once a new one is bound; an empty one takes the old away. */
export function rebound(codes: Codes, { to }: Target, barcode: string, batches?: BoundCode[]): Codes {
  if (!to) {
    // With a single pack the product's own code is the pack's too.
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
