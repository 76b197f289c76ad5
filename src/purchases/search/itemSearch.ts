import { numText } from '../billEditor/purchaseLine';
import type { PurchaseGrade, PurchaseProduct } from '../purchaseRecords';
import { cleanText, matchGrade, rankProducts } from './nameMatcher';

/** One grade of a product, to be bought. */
export type Item = { product: PurchaseProduct; grade: PurchaseGrade };

export const stockText = ({ product, grade }: Item): string =>
  `${numText(grade.stock, 2) || 0} ${product.unit}`;

/** From so many letters on a name may be spelt roughly, and so well it has to match then. */
const LEAST_LETTERS = 3;
const LEAST_SCORE = 42;

const gradeNames = ({ grades }: PurchaseProduct): string => grades.map(({ name }) => name).join(' ');
const withoutBlanks = (text: string): string => text.replaceAll(' ', '');

/** A text with the same without its blanks. */
type Searched = [text: string, squashed: string];
const searchedAs = (text: string): Searched => [cleanText(text), withoutBlanks(cleanText(text))];

type Known = Record<'name' | 'all', Searched>;
const known = new WeakMap<PurchaseProduct, Known>();
/** What a product is found by to the letter. */
function searchedIn(product: PurchaseProduct): Known {
  const { name, hsn } = product;
  const searched = known.get(product) ?? {
    name: searchedAs(name),
    all: searchedAs([name, gradeNames(product), hsn].join(' ')),
  };
  known.set(product, searched);
  return searched;
}

const itemsOf = (product: PurchaseProduct): Item[] => product.grades.map((grade) => ({ product, grade }));

/** The grade that was asked for by its name comes first. */
function foundItemsOf(product: PurchaseProduct, search: string): Item[] {
  const items = itemsOf(product);
  const { grade, exact } = matchGrade(search, product.grades);
  if (!exact) return items;
  return [...items.filter((item) => item.grade === grade), ...items.filter((item) => item.grade !== grade)];
}

/**
 * Grades by the names of product and grade or by HSN code: first products that are called so, then whatever else has the
 * words as they are typed, such as sweets made with ghee, then names that sound alike, the best first.
 */
export function foundItems(products: PurchaseProduct[], search: string): Item[] {
  const wanted = cleanText(search);
  if (!wanted) return products.flatMap(itemsOf);
  const squashed = withoutBlanks(wanted);
  const words = wanted.split(' ');
  const having = (part: keyof Known): PurchaseProduct[] =>
    products.filter((product) => {
      const [text, whole] = searchedIn(product)[part];
      return words.every((word) => text.includes(word)) || whole.includes(squashed);
    });
  const found = new Set([...having('name'), ...having('all')]);
  if (squashed.length >= LEAST_LETTERS)
    for (const { item } of rankProducts(search, products, { min: LEAST_SCORE, extra: gradeNames }))
      found.add(item);
  return [...found].flatMap((product) => foundItemsOf(product, search));
}
