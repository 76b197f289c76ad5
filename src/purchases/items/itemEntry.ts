import {
  convertLineFigures,
  type LineFigures,
  lineFromGrade,
  numText,
  type PurchaseLine,
  typedBillAmount,
  typedLineFigures,
} from '../billEditor/purchaseLine';
import type { LinePack, PackUnit, PurchaseProduct } from '../purchaseRecords';
import type { PurchasableItem } from '../search/itemSearch';

/** An item that is being entered for a bill. */
export type ItemEntry = {
  item: PurchasableItem;
  /** The line that the item replaces; null for a new line. */
  replaced: PurchaseLine | null;
  /**
   * Quantity and rate of the replaced line, or the last cost. They are converted when another pack is chosen.
   */
  initialFigures: LineFigures;
  /**
   * The typed quantity and rate. They take precedence over the initial ones and stay as they are when
   * another pack is chosen.
   */
  qty?: string;
  rate?: string;
  gst: string;
  /** The pack in which it is bought; null for the product's own unit. */
  pack: LinePack | null;
};

/** A pack in which a product can be bought. */
export type PackOffer = Pick<LinePack, 'unit' | 'factor'>;

const isSamePack = (one: PackOffer | null, other: PackOffer | null): boolean =>
  one?.unit === other?.unit && one?.factor === other?.factor;

/**
 * The packs to choose from. They include the one of the replaced line, even if the product no longer has it or the
 * packs are not loaded.
 */
export function packOffersFor(
  { item, initialFigures }: ItemEntry,
  packUnits: readonly PackUnit[],
): PackOffer[] {
  const offers: PackOffer[] = packUnits
    .filter(({ productId }) => productId === item.product.id)
    .map(({ name, factor }) => ({ unit: name, factor }));
  const own = initialFigures.pack;
  return own && !offers.some((offer) => isSamePack(offer, own)) ? [own, ...offers] : offers;
}

export const isPackChosen = ({ pack }: ItemEntry, offer: PackOffer | null): boolean =>
  isSamePack(pack, offer);

function gstFor({ gst }: PurchaseProduct, replaced: PurchaseLine | null, isSame: boolean): string {
  // A line that is not linked yet keeps the GST rate of its bill.
  const isOnBill = !!replaced && !replaced.productId && typedBillAmount(replaced.gst) > 0;
  return replaced && (isSame || isOnBill) ? replaced.gst : numText(gst) || '0';
}

export function startItemEntry(
  item: PurchasableItem,
  replaced: PurchaseLine | null,
  nonGst: boolean,
): ItemEntry {
  const { product, grade } = item;
  const { unit } = product;
  const isSame = replaced?.productId === product.id;
  const lastCost: LineFigures = { qty: '', rate: numText(grade.avgCost), unit, pack: null };
  let initialFigures = lastCost;
  if (replaced)
    initialFigures = isSame && replaced.unit === unit ? replaced : convertLineFigures(replaced, unit);
  const { qty, pack } = initialFigures;
  return {
    item,
    replaced,
    initialFigures: {
      unit,
      qty,
      pack,
      rate: initialFigures.rate || convertLineFigures(lastCost, unit, pack).rate,
    },
    gst: nonGst ? '0' : gstFor(product, replaced, isSame),
    pack,
  };
}

/** Quantity and rate as the fields show them. */
export function itemEntryFigures({ initialFigures, pack, qty, rate }: ItemEntry): LineFigures {
  const figures = convertLineFigures(initialFigures, initialFigures.unit, pack);
  return { ...figures, qty: qty ?? figures.qty, rate: rate ?? figures.rate };
}

/** The same item, bought in another pack or in the product's own unit. */
export function itemEntryInPack(entry: ItemEntry, offer: PackOffer | null): ItemEntry {
  const own = entry.initialFigures.pack;
  const next: ItemEntry = {
    ...entry,
    pack: isSamePack(offer, own) ? own : offer && { ...offer, ratePer: 'pack' },
  };
  return offer && !itemEntryFigures(next).qty ? { ...next, qty: '1' } : next;
}

/** Switches between a rate per pack and a rate per unit. */
export const switchRateUnit = (entry: ItemEntry): ItemEntry => ({
  ...entry,
  pack: entry.pack && { ...entry.pack, ratePer: entry.pack.ratePer === 'pack' ? 'base' : 'pack' },
});

/** Whether a quantity or a rate has been typed. */
export const isItemEntryStarted = ({ qty, rate }: ItemEntry): boolean => !!qty?.trim() || !!rate?.trim();

/** Whether the item has a quantity and a rate, so that it can be added to the bill. */
export function isItemEntryComplete(entry: ItemEntry): boolean {
  const { qty, price } = typedLineFigures(itemEntryFigures(entry));
  return qty > 0 && price > 0;
}

export function lineFromItemEntry(entry: ItemEntry, nonGst: boolean): PurchaseLine {
  const { item, replaced, gst, pack } = entry;
  const { qty, rate } = itemEntryFigures(entry);
  return lineFromGrade(item.product, item.grade, { qty, rate, gst, nonGst, pack, keep: replaced ?? {} });
}
