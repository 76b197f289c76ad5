import { num } from '../foundation/texts/numbers';
import { textOf } from '../foundation/texts/text';
import { fetchFactoryData } from './factoryRequests';
import { nullOnFailure } from './nullOnFailure';
import { isTruthyFlag, optionalList, type Row } from '../foundation/records/rows';

// No page calls `fetchManufacturingLookup`.

/** The grades, stores and staff that can be chosen in forms about the factory. */
export type FactoryLookup = ReturnType<typeof lookupOf>;

const lookupOf = (reply: Row = {}) => ({
  qualities: optionalList(reply, 'qualities').map((row) => ({
    id: num(row.id),
    product_id: num(row.product_id),
    quality_name: textOf(row.quality_name),
    product_name: textOf(row.product_name),
    unit: textOf(row.unit, 'Kg'),
    image: textOf(row.image || row.image_url),
    shop_qty: num(row.shop_qty),
    avg_cost: num(row.avg_cost),
  })),
  locations: optionalList(reply, 'locations').map((row) => ({
    id: num(row.id),
    name: textOf(row.name),
    type: textOf(row.type, 'godown'),
    is_primary: num(row.is_primary),
  })),
  /** `has_fcm` says whether a person can be reached by push notifications. */
  staff: optionalList(reply, 'staff').map((row) => ({
    id: num(row.id),
    name: textOf(row.name),
    role: textOf(row.role, 'factory'),
    phone: textOf(row.phone) || undefined,
    has_fcm: isTruthyFlag(row.has_fcm),
  })),
});

export const fetchManufacturingLookup = (): Promise<FactoryLookup | null> =>
  nullOnFailure(fetchFactoryData('/manufacturing/lookup', lookupOf), 'lookup');
