import { productById } from '../../catalogue/productIndex';
import { gramsLabel } from '../../foundation/texts/amounts';
import type { CatalogGrade, CatalogProduct, PosCatalog } from '../../foundation/records/catalogRecords';
import { type Id, sameId } from '../../foundation/records/ids';
import { joinWithDots } from '../../foundation/texts/text';
import { defaultGrade, packWeightGrams } from '../../catalogue/pricing';

/** A pack that labels can be printed for. `variationId` is the id of its fixed price. */
type LabelPack = { variationId: number; label: string; grams: number; price: number };

/** What the person has chosen. A fresh catalogue may no longer have all of it. */
export type LabelChoice = {
  product: CatalogProduct;
  gradeId?: Id;
  /** "smallest" until the person chooses a pack, "loose" for goods without one. */
  pack: 'smallest' | 'loose' | Pick<LabelPack, 'variationId' | 'grams'>;
};

export type LabelItem = {
  product: CatalogProduct;
  grade: CatalogGrade | undefined;
  packs: LabelPack[];
  /** Undefined for loose goods. */
  pack: LabelPack | undefined;
};

/** The packs of a grade that have a fixed price, the smallest first. */
function packsOf(product: CatalogProduct, grade: CatalogGrade): LabelPack[] {
  const { variation_prices: prices, packs, is_weight, unit_grams } = product;
  return prices
    .flatMap(({ id, quality_id, pack_id, price }) => {
      const pack = packs.find((one) => sameId(one.pack_id, pack_id));
      if (!id || !pack || !sameId(quality_id, grade.id)) return [];
      const { label, weight_grams: grams } = pack;
      const net = !is_weight && unit_grams ? ` · ${gramsLabel(packWeightGrams(product, grams))}` : '';
      return [{ variationId: id, label: label + net, grams, price }];
    })
    .sort((one, other) => one.grams - other.grams);
}

/**
 * Finds the chosen product, grade and pack in the current catalogue. A pack that no longer exists is replaced by one
 * of the same weight, or by the smallest.
 */
export function resolveLabelChoice(choice: LabelChoice, catalogue: PosCatalog | null): LabelItem {
  const product = productById(catalogue?.products ?? [], choice.product.id) ?? choice.product;
  const grade = product.qualities.find(({ id }) => sameId(id, choice.gradeId)) ?? product.qualities[0];
  const packs = grade ? packsOf(product, grade) : [];
  if (choice.pack === 'loose') return { product, grade, packs, pack: undefined };
  const wanted = typeof choice.pack === 'object' ? choice.pack : undefined;
  const pack =
    packs.find(({ variationId }) => variationId === wanted?.variationId) ??
    packs.find(({ grams }) => grams === wanted?.grams) ??
    packs[0];
  return { product, grade, packs, pack };
}

/**
 * What a scanned code selects. Our own labels name their grade and pack; any other code stands for the default ones.
 */
export function labelChoiceOfScan(product: CatalogProduct): LabelChoice {
  const gradeId = defaultGrade(product)?.id;
  const usual = product.packs.find(({ is_default }) => is_default);
  const price = product.variation_prices.find(
    ({ quality_id, pack_id }) => sameId(quality_id, gradeId) && sameId(pack_id, usual?.pack_id),
  );
  const pack = price?.id ? { variationId: price.id, grams: usual?.weight_grams ?? 0 } : 'smallest';
  return { product, gradeId, pack: usual ? pack : 'loose' };
}

/** "Kaju Katli · Premium · 500g". The grade is left out if there is only one. */
export const labelItemTitle = ({ product, grade, pack }: LabelItem): string =>
  joinWithDots(product.name, product.qualities.length > 1 && grade?.quality_name, pack?.label ?? 'loose');
