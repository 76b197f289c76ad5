import { exact } from '../exact.ts';
import { allStockItems, type Amount, type StockItem, type Store, type Transfer } from '../factory.ts';
import { addStock, bookCount, requireStockItem, stockByStore, STORES, take } from '../factoryStock.ts';
import { purchaseLots } from '../lots.ts';
import { Refusal, requirePermission } from '../refusal.ts';
import type { Actions, Paths } from '../server.ts';
import type { SackTag, Shop } from '../shop.ts';
import { addTransfer } from './factoryStock.ts';

type Place = (typeof STORES)[number];

function requireStore(id: unknown): Place {
  const place = STORES.find((one) => one.id === Number(id));
  if (!place) throw new Refusal('This godown is not known.');
  return place;
}

/** The items that a store keeps. The shop keeps everything. */
const keptAt = (shop: Shop, store: Store): StockItem[] =>
  allStockItems(shop.products).filter(
    ({ quality_id }) => store === 'shop' || shop.factory.stock.has(quality_id),
  );

function stockRows(shop: Shop, store: Store) {
  const products = new Map(shop.products.map((product) => [product.id, product]));
  return keptAt(shop, store).map(({ image, ...item }) => {
    const product = products.get(item.product_id);
    const current_qty = exact(stockByStore(shop, item.quality_id)[store]);
    return {
      ...item,
      product_image: image,
      cat_name: product
        ? shop.categories.find(({ id }) => String(id) === product.category_ids)?.name
        : 'Raw Material',
      price_per_kg: product?.grades.find(({ id }) => id === item.quality_id)?.price_per_kg ?? 0,
      current_qty,
      stock_value: Math.round(current_qty * item.avg_cost),
    };
  });
}

/** The total weight of some goods, leaving out those that are sold by the box or piece. */
const kilogramsOf = (goods: { unit: string; qty: number }[]): number =>
  exact(goods.reduce((sum, { unit, qty }) => sum + (unit === 'Kg' ? qty : 0), 0));

const locations = (shop: Shop) =>
  STORES.map(({ id, name, store }) => {
    const rows = stockRows(shop, store);
    return {
      id,
      name,
      code: `G${id}`,
      type: store,
      is_primary: Number(store === 'shop'),
      items: rows.filter(({ current_qty }) => current_qty > 0).length,
      qty: kilogramsOf(rows.map(({ unit, current_qty: qty }) => ({ unit, qty }))),
      value: rows.reduce((sum, { stock_value }) => sum + stock_value, 0),
    };
  });

function voucherOf(shop: Shop, { id, at, staff, items, to, between, note, isReceived }: Transfer) {
  const [from, into] = between ?? (to === 'shop' ? ['godown', 'shop'] : ['shop', 'kitchen']);
  const nameOf = (store: string): string => STORES.find((one) => one.store === store)!.name;
  return {
    id,
    transfer_no: `TR-${id}`,
    from_name: nameOf(from),
    to_name: nameOf(into),
    created_at: at,
    status: isReceived ? 'Completed' : 'On the way',
    staff_name: staff,
    note,
    total_qty: kilogramsOf(
      items.map(({ quality_id, qty }) => ({ unit: requireStockItem(shop, quality_id).unit, qty })),
    ),
    total_value: Math.round(
      items.reduce((sum, { quality_id, qty }) => sum + requireStockItem(shop, quality_id).avg_cost * qty, 0),
    ),
    items_count: items.length,
  };
}

/** Moves items from one store to another. If there is too little of one item, nothing is moved. */
function moveItems(shop: Shop, from: Place, into: Place, items: Amount[]): void {
  if (from.id === into.id) throw new Refusal(`It is in ${into.name} already.`);
  for (const { quality_id, qty } of items) {
    const held = stockByStore(shop, quality_id)[from.store];
    const { product_name, unit } = requireStockItem(shop, quality_id);
    if (!(qty > 0)) throw new Refusal('There is nothing to move.');
    if (qty > exact(held)) throw new Refusal(`${from.name} has only ${exact(held)} ${unit} ${product_name}.`);
  }
  take(shop, [from.store], items);
  addStock(shop, into.store, items);
}

function requireTag(shop: Shop, code: unknown): SackTag {
  const tag = shop.sackTags.get(String(code));
  if (!tag) throw new Refusal(`Tag ${String(code)} is on no sack yet.`);
  return tag;
}

export const godownPaths: Paths = {
  'GET /godown/overview': (call) => {
    requirePermission('page_godowns', call);
    const all = locations(call.shop);
    const sum = (field: 'qty' | 'value' | 'items'): number =>
      exact(all.reduce((total, one) => total + one[field], 0));
    return { locations: all, totalQty: sum('qty'), totalValue: sum('value'), totalItems: sum('items') };
  },
  'GET /godown/locations': ({ shop }) => locations(shop),
  'GET /godown/location/:id/stock': ({ shop, fields }) => stockRows(shop, requireStore(fields.id).store),
  'GET /godown/transfers': ({ shop }) => shop.factory.transfers.map((one) => voucherOf(shop, one)),
  'GET /godown/transfers/:id': ({ shop, fields }) => {
    const transfer = shop.factory.transfers.find(({ id }) => id === Number(fields.id));
    if (!transfer) throw new Refusal('Transfer not found.', 404);
    return {
      transfer: voucherOf(shop, transfer),
      items: transfer.items.map(({ quality_id, qty }) => {
        const { product_name, quality_name, unit, avg_cost } = requireStockItem(shop, quality_id);
        return { quality_id, product_name, quality_name, unit, qty, rate: avg_cost };
      }),
    };
  },
  'POST /godown/transfer': (call) => {
    requirePermission('page_godowns', call);
    const { shop, staff, body } = call;
    const [from, into] = [requireStore(body.from_location_id), requireStore(body.to_location_id)];
    const items = body.items as Amount[];
    moveItems(shop, from, into, items);
    return addTransfer(shop, staff, {
      to: into.store === 'shop' ? 'shop' : 'factory',
      between: [from.store, into.store],
      items,
      isReceived: true,
      note: body.note as string | undefined,
    });
  },
  'POST /godown/adjust': (call) => {
    requirePermission('page_godowns', call);
    const { location_id, quality_id } = call.body;
    bookCount(call.shop, Number(quality_id), requireStore(location_id).store, call.body);
  },
  'GET /godown/tags/:code': ({ shop, fields }) => {
    const tag = shop.sackTags.get(fields.code ?? '');
    if (!tag) return { assigned: false };
    const { quality_id, location_id, ...rest } = tag;
    const { product_name, quality_name, unit, image } = requireStockItem(shop, quality_id);
    const location_name = requireStore(location_id).name;
    return {
      assigned: true,
      tag: { ...rest, location_name, product_name, quality_name, unit, product_image: image },
    };
  },
  'POST /godown/tags/assign': (call) => {
    requirePermission('page_godowns', call);
    const { shop, body } = call;
    const tag_code = String(body.tag_code);
    if (shop.sackTags.has(tag_code)) throw new Refusal(`Tag ${tag_code} is on another sack already.`);
    const [quality_id, qty] = [Number(body.quality_id), Number(body.qty)];
    const { id: location_id, store } = requireStore(body.location_id);
    // The supplier's bill adds these goods to the shop's stock, perhaps later, so
    // they are taken from there.
    take(shop, ['shop'], [{ quality_id, qty }]);
    addStock(shop, store, [{ quality_id, qty }]);
    shop.sackTags.set(tag_code, {
      tag_code,
      quality_id,
      location_id,
      initial_qty: qty,
      current_qty: qty,
      status: 'active',
    });
  },
  'POST /godown/tags/transfer': (call) => {
    requirePermission('page_godowns', call);
    const { shop, staff, body } = call;
    const tag = requireTag(shop, body.tag_code);
    const [from, into] = [requireStore(tag.location_id), requireStore(body.to_location_id)];
    const items = [{ quality_id: tag.quality_id, qty: tag.current_qty }];
    moveItems(shop, from, into, items);
    tag.location_id = into.id;
    addTransfer(shop, staff, {
      to: into.store === 'shop' ? 'shop' : 'factory',
      between: [from.store, into.store],
      items,
      isReceived: true,
      note: body.note as string | undefined,
    });
  },
  'POST /godown/tags/adjust': (call) => {
    requirePermission('page_godowns', call);
    const { shop, body } = call;
    const tag = requireTag(shop, body.tag_code);
    const counted = Number(body.new_qty);
    if (!(counted >= 0)) throw new Refusal('A sack cannot weigh less than nothing.');
    // The stock stays as it is: the batch or transfer that used the missing part has booked it.
    Object.assign(tag, { current_qty: counted, status: counted ? 'active' : 'empty' });
  },
};

export const lotActions: Actions = {
  kq_lookup_lot: ({ shop, staff, fields }) => ({
    lot: purchaseLots(shop, staff).find(({ lot_code }) => lot_code === fields.code) ?? null,
  }),
  kq_quality_lots: ({ shop, staff, fields }) => ({
    lots: purchaseLots(shop, staff).filter(({ quality_id }) => quality_id === Number(fields.quality_id)),
  }),
};
