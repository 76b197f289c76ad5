import type { CatalogCategory, CatalogGrade, CatalogProduct } from '../../foundation/records/catalogRecords';
import type { CartLine, MixOption, MixPick } from '../../foundation/records/saleRecords';
import { packUnitPrice, piecesPerBox } from '../../catalogue/pricing';

/** The weight of one piece if the product has no pack that is small enough to be a single piece. */
export const DEFAULT_PIECE_GRAMS = 25;
/** The heaviest pack that still counts as one piece. */
const MAX_PIECE_GRAMS = 60;

export type MixKind = MixOption['kind'];

const KIND_ORDER: MixKind[] = ['sugar', 'chikki', 'no_sugar'];
const NO_SUGAR = /sugarless|no[\s-]*sugar|sugar[\s-]*free/;

type SweetCategories = { sugar: Set<string>; noSugar: Set<string>; chikkis: Set<string> };

/** Which categories hold sweets for mix boxes, told by their names. */
export function sweetCategoryIds(categories: CatalogCategory[]): SweetCategories {
  const found: SweetCategories = { sugar: new Set(), noSugar: new Set(), chikkis: new Set() };
  for (const { id, name } of categories) {
    const words = name.toLowerCase();
    if (words.includes('chikki')) found.chikkis.add(id);
    else if (/sweet|mithai|मिठाई/.test(words)) (NO_SUGAR.test(words) ? found.noSugar : found.sugar).add(id);
  }
  return found;
}

function kindOf(product: CatalogProduct, { sugar, noSugar, chikkis }: SweetCategories): MixKind | null {
  const ids = product.category_ids.length ? product.category_ids : [product.category_id];
  const isIn = (set: Set<string>): boolean => ids.some((id) => set.has(id));
  if (isIn(chikkis) || product.name.toLowerCase().includes('chikki')) return 'chikki';
  if (isIn(noSugar)) return 'no_sugar';
  return isIn(sugar) ? 'sugar' : null;
}

/** Weight and price of one piece: the lightest pack if it is small enough, else the default weight. */
function pieceOf(product: CatalogProduct, grade: CatalogGrade): Pick<MixOption, 'pieceGrams' | 'piecePrice'> {
  const [pack] = product.packs
    .filter(({ weight_grams }) => weight_grams > 0 && weight_grams <= MAX_PIECE_GRAMS)
    .sort((one, other) => one.weight_grams - other.weight_grams);
  const pieceGrams = pack?.weight_grams ?? DEFAULT_PIECE_GRAMS;
  return {
    pieceGrams,
    piecePrice: packUnitPrice(product, grade.id, pack?.pack_id ?? null, pieceGrams, grade.price_per_kg),
  };
}

export const mixOptionKey = (productId: CartLine['product_id'], gradeId: CartLine['quality_id']): string =>
  `${productId}:${gradeId}`;

/** Every sweet that can go into a mix box, sweets first, then chikkis, then those without sugar. */
export function mixOptions(products: CatalogProduct[], categories: CatalogCategory[]): MixOption[] {
  const sweets = sweetCategoryIds(categories);
  const options = products.flatMap((product) => {
    const kind = product.is_weight ? kindOf(product, sweets) : null;
    if (!kind) return [];
    const isGraded = product.qualities.length > 1;
    return product.qualities
      .filter(({ price_per_kg }) => price_per_kg > 0)
      .map((quality) => ({
        key: mixOptionKey(product.id, quality.id),
        product,
        quality,
        kind,
        name: isGraded ? `${product.name} · ${quality.quality_name}` : product.name,
        ...pieceOf(product, quality),
      }));
  });
  return KIND_ORDER.flatMap((kind) => options.filter((option) => option.kind === kind));
}

export type MixTotals = { pcs: number; grams: number; amount: number };

/** The totals of one box. */
export const mixTotals = (picks: MixPick[]): MixTotals =>
  picks.reduce(
    (sum, { option, pcs }) => ({
      pcs: sum.pcs + pcs,
      grams: sum.grams + pcs * option.pieceGrams,
      amount: sum.amount + pcs * option.piecePrice,
    }),
    { pcs: 0, grams: 0, amount: 0 },
  );

export function mixName(picks: MixPick[]): string {
  const has = (kind: MixKind): boolean => picks.some(({ option }) => option.kind === kind);
  if (has('chikki')) {
    if (has('sugar')) return has('no_sugar') ? 'Mix Sweets & Chikkis (All)' : 'Mix Sweets & Chikkis';
    return has('no_sugar') ? 'Mix No Sugar & Chikkis' : 'Mix Chikkis';
  }
  if (!has('no_sugar')) return 'Mix Sweets';
  return has('sugar') ? 'Mix Sweets (Sugar + No Sugar)' : 'Mix No Sugar Sweets';
}

/** The sweets of one box in the cart: "Kaju Katli ×4, Besan Laddu". */
export const mixSummary = (lines: CartLine[]): string =>
  lines
    .filter(({ qty }) => qty > 0)
    .map((line) => {
      const pieces = piecesPerBox(line);
      return pieces > 1 ? `${line.product_name} ×${pieces}` : line.product_name;
    })
    .join(', ');

export const boxWord = (boxes: number): string => (boxes === 1 ? 'box' : 'boxes');

/** Pieces in one box of the cart. */
export const piecesInBox = (lines: CartLine[]): number =>
  lines.reduce((sum, line) => sum + piecesPerBox(line), 0);

/** The contents of a mix box in the cart, at today's prices and without sweets that are no longer sold. */
export function picksFromLines(lines: CartLine[], options: MixOption[]): MixPick[] {
  const byKey = new Map(options.map((option) => [option.key, option]));
  return lines.flatMap((line) => {
    const option = byKey.get(mixOptionKey(line.product_id, line.quality_id));
    return option ? [{ option, pcs: piecesPerBox(line) }] : [];
  });
}
