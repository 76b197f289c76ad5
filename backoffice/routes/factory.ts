import { type Batch, COOKS, type Item, itemWith, type Transfer } from '../factory.ts';
import { Refusal } from '../refusal.ts';
import type { Actions, Call, Paths } from '../server.ts';
import type { Shop } from '../shop.ts';
import { serverTime } from '../time.ts';

function forFloor({ staff }: Pick<Call, 'staff'>): void {
  if (!staff.permissions.page_factory) throw new Refusal('Your login does not work in the factory.', 403);
}

function batchWith({ shop, fields }: Call, id = fields.batch_id): Batch {
  const batch = shop.factory.batches.find((one) => one.id === Number(id));
  if (!batch) throw new Refusal('Batch not found.');
  return batch;
}

/** A batch that the floor goes on with. */
function openBatch(call: Call): Batch {
  forFloor(call);
  const batch = batchWith(call);
  if (batch.status === 'cancelled') throw new Refusal('This batch was cancelled.');
  return batch;
}

const nameOf = (shop: Shop, staffId: number): string =>
  [...shop.staff, ...COOKS].find(({ id }) => id === staffId)?.name ?? '';

const itemAt = (shop: Shop, qualityId: number): Item => {
  const item = itemWith(shop.products, qualityId);
  if (!item) throw new Refusal('This item is no longer kept.');
  return item;
};

function rowOf(shop: Shop, batch: Batch) {
  const { recipe, items, alert, cook, staff_ids, is_custom, ...row } = batch;
  const { makes } = recipe;
  const isOpen = batch.status !== 'completed' && batch.status !== 'cancelled';
  return {
    ...row,
    batch_no: `B-${batch.id}`,
    recipe_id: recipe.id,
    recipe_name: `${makes.product_name} (${recipe.yield_qty} ${makes.unit.toLowerCase()})`,
    recipe_yield_qty: recipe.yield_qty,
    recipe_instructions: recipe.notes,
    preparation_time_mins: recipe.mins,
    scale_factor: Math.round((batch.output_qty / recipe.yield_qty) * 1e4) / 1e4,
    product_id: makes.product_id,
    product_name: makes.product_name,
    product_image: makes.image,
    quality_id: makes.quality_id,
    quality_name: makes.quality_name,
    waste_qty:
      batch.actual_output_qty === null
        ? null
        : Math.max(0, Math.round((batch.output_qty - batch.actual_output_qty) * 1000) / 1000),
    staff_name: cook,
    assigned_staff_ids: JSON.stringify(staff_ids),
    assigned_names: staff_ids.map((id) => nameOf(shop, id)),
    is_custom: Number(is_custom),
    is_late: Number(isOpen && batch.ready_by < serverTime(Date.now())),
    alert_pending: Number(!!alert),
    alert_msg: alert,
    ingredients: items.map(({ quality_id, qty_kg, kind }) => {
      const { product_name, quality_name, image } = itemAt(shop, quality_id);
      return { quality_id, ingredient_name: product_name, quality_name, image, qty_kg, kind };
    }),
    outputs: recipe.outputs,
  };
}

export const factory: Actions = {
  kq_get_factory_batches: ({ shop, fields }) =>
    shop.factory.batches
      .filter(({ status }) => status !== 'cancelled' || fields.include_cancelled === '1')
      .map((batch) => rowOf(shop, batch)),
  kq_accept_factory_batch: (call) => {
    const batch = openBatch(call);
    if (batch.status !== 'queued' && batch.cook !== call.staff.name)
      throw new Refusal(`${batch.cook} has taken this batch already.`);
    if (batch.status === 'queued') {
      Object.assign(batch, {
        status: 'accepted',
        cook: call.staff.name,
        accepted_at: serverTime(Date.now()),
      });
    }
  },
  kq_ack_batch_alert: (call) => {
    batchWith(call).alert = '';
  },
};

export const factoryPaths: Paths = {
  'POST /manufacturing/factory/receive/:id': (call) => {
    forFloor(call);
    const { factory } = call.shop;
    const transfer = factory.transfers.find(({ id }) => id === Number(call.fields.id));
    if (!transfer) throw new Refusal('Transfer not found.');
    if (transfer.isReceived) throw new Refusal('This material was received already.');
    const came = (call.body.items as Transfer['items'] | undefined) ?? transfer.items;
    const missing = transfer.items.flatMap(({ quality_id, qty }) => {
      const short = qty - (came.find((one) => one.quality_id === quality_id)?.qty ?? 0);
      const { product_name, unit } = itemAt(call.shop, quality_id);
      return short > 0 ? [`${product_name} ${short} ${unit.toLowerCase()} short`] : [];
    });
    for (const { quality_id, qty } of came) {
      const held = factory.stock.get(quality_id) ?? { kitchen: 0, godown: 0, shop: 0 };
      factory.stock.set(quality_id, { ...held, kitchen: held.kitchen + qty });
    }
    transfer.isReceived = true;
    return { status: 'received', lossNote: missing.join(', ') };
  },
};
