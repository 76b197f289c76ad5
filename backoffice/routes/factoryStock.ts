import { exact } from '../exact.ts';
import { allStockItems, type Amount, type Store, type Transfer } from '../factory.ts';
import { addStock, bookCount, requireStockItem, stockByStore, STORES, take } from '../factoryStock.ts';
import { announceMaterial, clearMaterialPush } from '../pushes.ts';
import { Refusal, requirePermission } from '../refusal.ts';
import type { Paths } from '../server.ts';
import type { Shop, Staff } from '../shop.ts';
import { queueTransfer } from '../slips.ts';
import { serverTime } from '../time.ts';

/** What the factory needs for batches that are not being cooked yet, of one plan or of all. */
function needsOf({ factory }: Shop, planNo = ''): Map<number, number> {
  const needs = new Map<number, number>();
  for (const { status, plan_no, lane, items } of factory.batches) {
    if (lane === 'shop' || !['queued', 'accepted'].includes(status) || (planNo && plan_no !== planNo))
      continue;
    for (const { quality_id, qty_kg } of items) needs.set(quality_id, (needs.get(quality_id) ?? 0) + qty_kg);
  }
  return needs;
}

const inFactory = (shop: Shop, qualityId: number): number => {
  const { kitchen, godown } = stockByStore(shop, qualityId);
  return exact(kitchen + godown);
};

function refuseEmptyTransfer(items: Amount[]): void {
  if (!items.some(({ qty }) => qty > 0)) throw new Refusal('There is nothing to send.');
}

export function addTransfer(
  shop: Shop,
  staff: Staff,
  sent: Pick<Transfer, 'to' | 'between' | 'items' | 'isReceived' | 'note'> & { plan_no?: string },
): { id: number; transfer_no: string } {
  const id = 501 + shop.factory.transfers.length;
  const at = serverTime(Date.now());
  const transfer = { plan_no: '', ...sent, id, at, staff: staff.name };
  shop.factory.transfers.unshift(transfer);
  if (!sent.isReceived) announceMaterial(shop, transfer);
  return { id, transfer_no: `TR-${id}` };
}

function requireTransfer(shop: Shop, id: string | undefined): Transfer {
  const transfer = shop.factory.transfers.find((one) => one.id === Number(id));
  if (!transfer) throw new Refusal('Transfer not found.');
  return transfer;
}

/** Lists what was sent but did not arrive. */
function lossOf(shop: Shop, sent: Amount[], came: Amount[]): string {
  const lost = sent.flatMap(({ quality_id, qty }) => {
    const short = exact(qty - (came.find((one) => one.quality_id === quality_id)?.qty ?? 0));
    const { product_name, unit } = requireStockItem(shop, quality_id);
    return short > 0 ? [`${product_name} ${short} ${unit.toLowerCase()} short`] : [];
  });
  return lost.join(', ');
}

export const factoryStockPaths: Paths = {
  'GET /manufacturing/factory/send-suggest': ({ shop, fields }) => ({
    to: 'Factory Kitchen',
    rows: [...needsOf(shop, fields.plan_no)]
      .map(([quality_id, needed]) => {
        const need = exact(needed);
        const factory_has = inFactory(shop, quality_id);
        const { product_name, quality_name, unit } = requireStockItem(shop, quality_id);
        const { shop: held } = stockByStore(shop, quality_id);
        return {
          quality_id,
          product_name,
          quality_name,
          unit,
          is_weight: Number(unit === 'Kg'),
          need,
          factory_has,
          shop: held,
          // Suggest no more than the shop has. Otherwise the whole transfer would be refused.
          suggest: Math.max(0, Math.min(exact(need - factory_has), held)),
          usual_daily: exact(need / 3),
        };
      })
      .filter(({ need, factory_has }) => exact(need - factory_has) > 0),
  }),
  'POST /manufacturing/factory/send': (call) => {
    requirePermission('send_material', call);
    const { shop, staff, body } = call;
    const items = body.items as Amount[];
    refuseEmptyTransfer(items);
    for (const { quality_id, qty } of items) {
      const { shop: held } = stockByStore(shop, quality_id);
      const { product_name, unit } = requireStockItem(shop, quality_id);
      if (qty > exact(held))
        throw new Refusal(`The shop has only ${exact(held)} ${unit.toLowerCase()} ${product_name}.`);
    }
    take(shop, ['shop'], items);
    const plan_no = body.plan_no as string | undefined;
    return { transfer: addTransfer(shop, staff, { to: 'factory', items, plan_no, isReceived: false }) };
  },
  'POST /manufacturing/factory/transfers/:id/print': ({ shop, fields }) => {
    queueTransfer(shop, requireTransfer(shop, fields.id));
  },
  'GET /manufacturing/factory/incoming': ({ shop, fields }) =>
    shop.factory.transfers
      .filter(({ to, isReceived }) => to === fields.side && !isReceived)
      .map((transfer) => ({ ...transfer, transfer_no: `TR-${transfer.id}` })),
  'POST /manufacturing/factory/receive/:id': (call) => {
    requirePermission('page_factory', call);
    const transfer = requireTransfer(call.shop, call.fields.id);
    if (transfer.isReceived) throw new Refusal('This material was received already.');
    const came = (call.body.items as Amount[] | undefined) ?? transfer.items;
    addStock(call.shop, 'kitchen', came);
    transfer.isReceived = true;
    clearMaterialPush(call.shop, transfer);
    return { status: 'received', lossNote: lossOf(call.shop, transfer.items, came) };
  },
  'GET /manufacturing/factory/stock-check': ({ shop }) => ({
    rows: allStockItems(shop.products).map(({ avg_cost: _cost, ...item }) => ({
      ...item,
      shop: stockByStore(shop, item.quality_id).shop,
      factory: inFactory(shop, item.quality_id),
    })),
  }),
  'GET /manufacturing/factory/moves': ({ shop, fields }) =>
    shop.factory.transfers
      .filter(({ between }) => !between || between.includes('shop'))
      .slice(0, Number(fields.limit))
      .map(({ id, to, at, staff, items }) => ({
        id,
        direction: `to_${to}`,
        at,
        staff,
        items: items.map(({ quality_id, qty }) => {
          const { product_name, unit } = requireStockItem(shop, quality_id);
          return { name: product_name, qty, unit };
        }),
      })),
  'POST /manufacturing/factory/move': (call) => {
    requirePermission('send_material', call);
    const { shop, staff, body } = call;
    const items = body.items as Amount[];
    refuseEmptyTransfer(items);
    const to = body.direction === 'to_shop' ? 'shop' : 'factory';
    take(shop, to === 'shop' ? ['godown', 'kitchen'] : ['shop'], items);
    addStock(shop, to === 'shop' ? 'shop' : 'kitchen', items);
    return { transfers: [addTransfer(shop, staff, { to, items, isReceived: true })] };
  },
  'GET /manufacturing/factory/count-sheet': ({ shop }) =>
    [...shop.factory.stock.keys()].flatMap((quality_id) => {
      const { product_name, quality_name, unit } = requireStockItem(shop, quality_id);
      return STORES.filter(({ store }) => store !== 'shop').map(({ id, name, store }) => ({
        location_id: id,
        quality_id,
        product_name,
        quality_name,
        store: name,
        unit,
        is_weight: Number(unit === 'Kg'),
        system_qty: stockByStore(shop, quality_id)[store],
      }));
    }),
  'POST /manufacturing/factory/count': (call) => {
    requirePermission('page_factory', call);
    const lines = call.body.lines as { location_id: number; quality_id: number; counted: number }[];
    const changed = lines.flatMap(({ counted, ...line }) => {
      const store: Store | undefined = STORES.find(({ id }) => id === line.location_id)?.store;
      if (!store) throw new Refusal('This place is not counted here.');
      const short = -bookCount(call.shop, line.quality_id, store, { new_qty: counted, ...line });
      const { avg_cost } = requireStockItem(call.shop, line.quality_id);
      return short ? [{ quality_id: line.quality_id, value: short * avg_cost }] : [];
    });
    const short_value = changed.reduce((sum, { value }) => sum + Math.max(0, value), 0);
    return { changed, short_value: Math.round(short_value) };
  },
};
