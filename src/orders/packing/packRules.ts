import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import type { Id } from '../../foundation/records/ids';
import type { PackingLine, PackingOrder } from './packingBoard';

/** How many packs are in one order's bag so far, by line id. */
export type BagTicks = Record<number, number>;
/** The ticks of all orders, by order id. */
export type PackTicks = Record<number, BagTicks>;

/** The number of packs in a line. Loose goods count as one pack, whatever their weight. */
export function unitsOf({ qty }: Pick<PackingLine, 'qty'>): number {
  const whole = Math.round(qty);
  return whole >= 1 && Math.abs(qty - whole) < 0.001 ? whole : 1;
}

/** Never more packs than ordered, because the quantity may have been reduced after the packs were picked. */
export const pickedPackCount = (line: PackingLine, ticks: BagTicks = {}): number =>
  Math.min(ticks[line.id] ?? 0, unitsOf(line));

export const isLinePicked = (line: PackingLine, ticks?: BagTicks): boolean =>
  pickedPackCount(line, ticks) === unitsOf(line);

const matchesId = (id: Id, number: number): boolean => Number(id) === number;

type Scan = { line: PackingLine; picked: number; text: string } | { line: null; text: string };

/**
 * Finds the order line that a scanned product belongs to. The default grade and pack of `product` are those that the
 * scanned label names, or else the product's usual ones.
 */
export function matchScannedPack(
  order: PackingOrder,
  ticks: BagTicks | undefined,
  product: CatalogProduct,
): Scan {
  const { qualities, packs } = product;
  const grade =
    qualities.find(({ is_default }) => is_default) ?? (qualities.length === 1 ? qualities[0] : null);
  const pack = packs.find(({ is_default }) => is_default);
  const ofProduct = order.lines.filter((line) => matchesId(product.id, line.product_id));
  if (!ofProduct.length) return { line: null, text: `✗ ${product.name} is order mein nahi hai` };

  const [first, ...others] = ofProduct.filter(
    ({ quality_id, weight_grams }) =>
      (!grade || matchesId(grade.id, quality_id)) &&
      (!pack || !weight_grams || weight_grams === pack.weight_grams),
  );
  if (!first) {
    const wanted = ofProduct.map(({ quality_name, weight_label }) => `${quality_name} ${weight_label}`);
    return { line: null, text: `✗ Galat grade / pack — chahiye ${wanted.join(', ')}` };
  }
  const line = [first, ...others].find((one) => !isLinePicked(one, ticks));
  if (!line) return { line: null, text: `${first.product_name} pehle hi poora ho gaya` };
  const picked = pickedPackCount(line, ticks) + 1;
  return {
    line,
    picked,
    text: `✓ ${line.product_name} ${line.weight_label} — ${picked}/${unitsOf(line)}`,
  };
}

/** One kind of pack with all orders that need it, so that it can be taken from the shelf in one go. */
export type PickGroup = {
  key: string;
  line: PackingLine;
  total: number;
  left: number;
  orders: { id: number; units: number }[];
};

export function pickGroups(orders: PackingOrder[], ticks: PackTicks): PickGroup[] {
  const groups = new Map<string, PickGroup>();
  for (const order of orders) {
    for (const line of order.lines) {
      const key = `${line.quality_id}|${line.weight_grams || line.weight_label}`;
      const group = groups.get(key) ?? { key, line, total: 0, left: 0, orders: [] };
      groups.set(key, group);
      const units = unitsOf(line);
      group.total += units;
      group.left += units - pickedPackCount(line, ticks[order.id]);
      group.orders.push({ id: order.id, units });
    }
  }
  return [...groups.values()].sort(
    (one, other) =>
      Number(!one.left) - Number(!other.left) || one.line.product_name.localeCompare(other.line.product_name),
  );
}
