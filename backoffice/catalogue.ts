import { type Packing, SECTIONS } from './goods.ts';
import { seededRandom } from './seededRandom.ts';
import { drawProductSvg, type Shape } from './pictures.ts';
import type { BookEntry } from './productBook.ts';
import { parseTable } from './parseTable.ts';

export type Grade = {
  id: number;
  quality_name: string;
  /** Per kilogram, or per piece of goods that are not weighed. */
  price_per_kg: number;
  stock: number;
  /** What a kilogram or piece has cost the shop on average. */
  avg_cost: number;
};

export type Pack = {
  pack_id: number;
  label: string;
  weight_grams: number;
  /** The kind of pack, and what it costs in addition to its contents, as entered in the product editor. */
  unit?: string;
  extra?: number;
};

/** The price of a grade in a certain pack. */
export type PackPrice = { id: number; quality_id: number; pack_id: number; price: number; is_default: 0 | 1 };

export type Product = {
  id: number;
  name: string;
  hindi_name: string;
  category_ids: string;
  unit: string;
  /** The weight of one piece; 0 for goods sold by weight. */
  unit_grams: number;
  /** The path of the picture on the media host. */
  image: string;
  picture: { shape: Shape; colour: string };
  sales_count: number;
  /** Empty unless the goods come packed by their manufacturer. */
  barcode: string;
  /**
   * Whether the web store lists the product among its recommendations; `boost` holds its badge and priority.
   */
  boosted: boolean;
  boost?: { badgeText: string; badgeType: string; priority: number };
  grades: Grade[];
  packs: Pack[];
  prices: PackPrice[];
  /** Fields of the product's details that differ from the defaults. */
  book?: Partial<BookEntry>;
};

const pack = (pack_id: number, label: string, weight_grams: number): Pack => ({
  pack_id,
  label,
  weight_grams,
});

const PACKS: Record<Packing, Pack[]> = {
  boxes: [pack(1, '250g', 250), pack(2, '500g', 500), pack(3, '1kg', 1000)],
  pouches: [pack(4, '200g', 200), pack(2, '500g', 500), pack(3, '1kg', 1000)],
  nuts: [pack(5, '100g', 100), pack(1, '250g', 250), pack(2, '500g', 500), pack(3, '1kg', 1000)],
  spices: [pack(6, '50g', 50), pack(5, '100g', 100), pack(1, '250g', 250)],
  pieces: [pack(8, 'Box of 6', 0), pack(9, 'Box of 12', 0)],
  cartons: [],
};
const UNITS: Partial<Record<Packing, string>> = { pieces: 'Pcs', cartons: 'Box' };

function packsOf(packing: Packing, pieceGrams: number): Pack[] {
  if (packing === 'pieces') {
    return PACKS.pieces.map((box, nth) => ({ ...box, weight_grams: pieceGrams * (nth ? 12 : 6) }));
  }
  // Sweets that go into mix boxes are sold by the piece too.
  return pieceGrams
    ? [...PACKS[packing], pack(20 + pieceGrams, `1 pc (${pieceGrams}g)`, pieceGrams)]
    : PACKS[packing];
}

/** The current price of a pack of this grade. */
export function priceOfPack({ product, grade }: ProductWithGrade, { pack_id, weight_grams }: Pack): number {
  const fixed = product.prices.find((one) => one.quality_id === grade.id && one.pack_id === pack_id);
  return fixed?.price || packPriceAt(product, weight_grams, grade.price_per_kg);
}

/** The contents of a pack in the unit that its rate is for: kilograms or pieces. */
export const unitsInPack = (product: Product, grams: number): number =>
  product.unit === 'Kg' || grams >= 1000 ? grams / 1000 : product.unit_grams ? grams / product.unit_grams : 1;

export const packPriceAt = (product: Product, grams: number, rate: number): number =>
  Math.round(rate * unitsInPack(product, grams));

/** An EAN-13 barcode with a made-up manufacturer. */
function barcodeOf(id: number): string {
  // Some codes start with 0, a digit that careless scanners drop.
  const digits = `${id % 9 ? '8904321' : '0123456'}${String(id).padStart(5, '0')}`;
  const sum = [...digits].reduce((total, digit, nth) => total + Number(digit) * (nth % 2 ? 3 : 1), 0);
  return `${digits}${(10 - (sum % 10)) % 10}`;
}

/** Expensive goods are kept in small quantities: the stock of a grade is worth a few thousand rupees. */
function initialStock(seed: number, rate: number, weighed: boolean): number {
  const part = seededRandom(seed);
  if (part < 0.05) return 0;
  const worth = part < 0.12 ? 800 : 4000 + part * 16_000;
  const full = Math.min(worth / rate, (weighed ? 25 : 60) * (0.4 + part * 0.6));
  return weighed ? Math.round(full * 4) / 4 : Math.round(full);
}

type Entry = { section: (typeof SECTIONS)[number]; columns: string[] };
const ENTRIES: Entry[] = SECTIONS.flatMap((section) =>
  parseTable(section.list).map((columns) => ({ section, columns })),
);

/** What the web store recommends when the demo starts. */
const BOOSTS: Record<string, Product['boost']> = {
  'Motichoor Ladoo': { badgeText: 'Hot Seller', badgeType: 'bestseller', priority: 10 },
  'Kesar Rasmalai': { badgeText: "Chef's Pick", badgeType: 'chef_pick', priority: 8 },
  Bhakarwadi: { badgeText: 'Recommended', badgeType: 'recommended', priority: 5 },
  'Royal Dry Fruit Chest': { badgeText: 'दिवाली उपहार', badgeType: 'festival', priority: 5 },
};

function makeProduct(index: number): Product {
  const { section, columns } = ENTRIES[index % ENTRIES.length]!;
  const round = Math.floor(index / ENTRIES.length);
  const [name = '', hindi = '', look = '', grades = '', piece = '', own] = columns;
  const [shape = '', colour = ''] = look.split(' ');
  const packing = (own as Packing | undefined) ?? section.packing;
  const id = 101 + index;
  const listed = grades.split(',').map((grade) => {
    const [, quality = '', rate = ''] = /^(.+) (\d+)$/.exec(grade.trim()) ?? [];
    return { quality, rate: Number(rate) };
  });
  const first = listed[0]?.rate ?? 0;
  // To fill a larger shop, the price list repeats with numbered names and three grades each.
  const further = [
    { quality: 'Gold', rate: Math.round(first * 1.2) },
    { quality: 'Value', rate: Math.round(first * 0.85) },
  ];
  const rates = round ? [...listed, ...further].slice(0, 3) : listed;
  const unit = UNITS[packing] ?? 'Kg';
  const product: Product = {
    id,
    name: round ? `${name} ${round + 1}` : name,
    hindi_name: hindi,
    category_ids: String(section.id),
    unit,
    unit_grams: packing === 'pieces' ? Number(piece) : 0,
    image: `uploads/products/${id}.png`,
    picture: { shape: shape as Shape, colour },
    sales_count: Math.round(90 * seededRandom(id) ** 8),
    barcode: ['pouches', 'nuts', 'spices'].includes(section.packing) ? barcodeOf(id) : '',
    boosted: name in BOOSTS && !round,
    boost: BOOSTS[name],
    grades: rates.map(({ quality, rate }, nth) => ({
      id: 1001 + index * 3 + nth,
      quality_name: quality,
      price_per_kg: rate,
      stock: initialStock(id * 3 + nth, rate, unit === 'Kg'),
      avg_cost: Math.round(rate * 0.7),
    })),
    packs: packsOf(packing, Number(piece)),
    prices: [],
  };
  // Every third product has no fixed pack prices, so its packs cost what their contents cost.
  if (index % 3 < 2) {
    product.prices = product.grades.flatMap((grade, nth) =>
      product.packs.map(({ pack_id, weight_grams }, place) => ({
        id: 20_001 + index * 15 + nth * 5 + place,
        quality_id: grade.id,
        pack_id,
        price: friendly(packPriceAt(product, weight_grams, grade.price_per_kg)),
        is_default: index % 6 === 4 && !nth && place === 1 ? 1 : 0,
      })),
    );
  }
  return product;
}

/** Rounds the price of a pack up to the next ₹5, unless it is small. */
const friendly = (price: number): number => (price > 60 ? Math.ceil(price / 5) * 5 : price);

const productCache = new Map<number, readonly Product[]>();

/**
 * The demo shop's products: its price list, or as many as a performance test asks for. All shops share the
 * list, so a change must replace the product and the list instead of editing them.
 */
export function demoProducts(count = ENTRIES.length): readonly Product[] {
  const goods = productCache.get(count) ?? Array.from({ length: count }, (_, index) => makeProduct(index));
  productCache.set(count, goods);
  return goods;
}

export const productSvg = ({ id, picture }: Product): string =>
  drawProductSvg(picture.shape, picture.colour, id);

export type ProductWithGrade = { product: Product; grade: Grade };

export function findGrade(products: readonly Product[], gradeId: number): ProductWithGrade | undefined {
  for (const product of products) {
    const grade = product.grades.find(({ id }) => id === gradeId);
    if (grade) return { product, grade };
  }
  return undefined;
}

export function replaceProduct(shop: { products: readonly Product[] }, product: Product): void {
  shop.products = shop.products.map((one) => (one.id === product.id ? product : one));
}

export const changeGrade = (
  shop: { products: readonly Product[] },
  { product, grade }: ProductWithGrade,
  change: Partial<Grade>,
): void =>
  replaceProduct(shop, {
    ...product,
    grades: product.grades.map((one) => (one === grade ? { ...grade, ...change } : one)),
  });

/** Returns the product with a new rate for this grade, and its packs priced accordingly. */
export function withGradeRate({ product, grade }: ProductWithGrade, rate: number): Product {
  const weights = new Map(product.packs.map(({ pack_id, weight_grams }) => [pack_id, weight_grams]));
  return {
    ...product,
    grades: product.grades.map((one) => (one === grade ? { ...grade, price_per_kg: rate } : one)),
    prices: product.prices.map((one) =>
      one.quality_id === grade.id
        ? { ...one, price: packPriceAt(product, weights.get(one.pack_id) ?? 0, rate) }
        : one,
    ),
  };
}

export type SoldLine = {
  quality_id: number | string;
  grams: number;
  amount: number;
  pack_id: string;
  qty: number;
  rate_override: number;
};

/** The product and grade of a sold line, as they are now. */
export const findSoldGrade = (
  products: readonly Product[],
  { quality_id }: SoldLine,
): ProductWithGrade | undefined => findGrade(products, Number(quality_id));

const packSold = ({ product }: ProductWithGrade, { pack_id }: SoldLine): Pack | undefined =>
  product.packs.find((pack) => String(pack.pack_id) === pack_id);

/** The quantity that was sold, in kilograms or pieces. */
export function soldQuantity(found: ProductWithGrade, line: SoldLine): number {
  const pack = packSold(found, line);
  return pack ? unitsInPack(found.product, pack.weight_grams) * line.qty : line.grams / 1000;
}

/** The quantity as text: "2 x 500g", "250 g" or "9 Pcs". */
export function soldQuantityText(found: ProductWithGrade | undefined, line: SoldLine): string {
  const pack = found && packSold(found, line);
  if (pack) return `${line.qty} x ${pack.label}`;
  if (found && found.product.unit !== 'Kg') return `${line.grams / 1000} ${found.product.unit}`;
  return line.grams < 1000 ? `${line.grams} g` : `${line.grams / 1000} kg`;
}

/**
 * Whether the line's rate has changed since it was priced. False for bargained rates and unknown products.
 */
export function hasStaleRate(products: readonly Product[], line: SoldLine): boolean {
  const found = line.rate_override ? undefined : findSoldGrade(products, line);
  if (!found) return false;
  const pack = packSold(found, line);
  const due = pack ? priceOfPack(found, pack) * line.qty : (found.grade.price_per_kg * line.grams) / 1000;
  return Math.abs(due - line.amount) > 1;
}
