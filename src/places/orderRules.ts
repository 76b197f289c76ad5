import { num } from '../foundation/texts/numbers';
import { jsonRequest } from '../foundation/requests/transport';
import {
  isFlagSet,
  isRecord,
  isTruthyFlag,
  numOrNull,
  optionalList,
  type Row,
} from '../foundation/records/rows';
import { textOf } from '../foundation/texts/text';

/** What the back office allows for a new order, depending on its amount and place. */
export type OrderRules = {
  ok: boolean;
  /** Why the order is not possible. */
  error?: string;
  /** "courier" means a parcel; anything else the shop's own rider. */
  lane?: string;
  deliveryCharge?: number;
  shippingFee?: number;
  distanceKm?: number;
  /** The position is not exact. */
  unverified?: boolean;
  /** The place is out of town: a parcel needs a PIN code in its address. */
  needsPincode?: boolean;
  courier?: { etaDays: number; eddLabel: string };
  codBlockedReason?: string;
  /** Contains "COD" if the customer may pay on delivery. */
  allowedPayments?: string[];
  mustSchedule?: boolean;
  shopOpen?: boolean;
};

/** Amounts may be sent as text, and flags as 1. */
const rulesOf = (row: Row): OrderRules => ({
  ok: isFlagSet(row.ok),
  error: textOf(row.error),
  lane: textOf(row.lane),
  deliveryCharge: num(row.deliveryCharge),
  // Without a fee the salesman has to enter it, so a missing one is not taken for 0.
  shippingFee: numOrNull(row.shippingFee) ?? undefined,
  distanceKm: num(row.distanceKm),
  unverified: isFlagSet(row.unverified),
  needsPincode: isFlagSet(row.needsPincode),
  courier: isRecord(row.courier)
    ? { etaDays: num(row.courier.etaDays), eddLabel: textOf(row.courier.eddLabel) }
    : undefined,
  codBlockedReason: textOf(row.codBlockedReason),
  allowedPayments: Array.isArray(row.allowedPayments) ? row.allowedPayments.map((one) => textOf(one)) : [],
  mustSchedule: isFlagSet(row.mustSchedule),
  shopOpen: isFlagSet(row.shopOpen),
});

type OrderQuery = {
  subtotal: number;
  lat?: number;
  lng?: number;
  pincode?: string;
  grams?: number;
  gift?: boolean;
  pickup?: boolean;
};

/** Returns null without an answer; the checkout then relies on what the salesman enters. */
export async function fetchOrderRules(order: OrderQuery): Promise<OrderRules | null> {
  const { subtotal, lat, lng, pincode, grams, gift, pickup } = order;
  const query = new URLSearchParams({
    subtotal: String(subtotal || 0),
    ...(lat && lng && { lat: String(lat), lng: String(lng) }),
    ...(pincode && { pincode }),
    ...(grams && { grams: String(grams) }),
    ...(gift && { gift: '1' }),
    ...(pickup && { pickup: '1' }),
  });
  try {
    const { data } = await jsonRequest<Row | null>(`/orders/rules?${query}`);
    return isRecord(data) ? rulesOf(data) : null;
  } catch {
    return null;
  }
}

export type DeliverySlot = ReturnType<typeof slotOf>;

const slotOf = (slot: Row) => ({
  label: textOf(slot.label),
  /** The label without its "Get by". */
  short: textOf(slot.label).replace(/^get\s+by\s+/i, ''),
  booked: num(slot.booked),
  /** How many more orders fit into the slot. */
  remaining: num(slot.remaining),
  pickable: isTruthyFlag(slot.pickable),
});

/** Today's delivery slots, or an empty list if they cannot be read. */
export async function fetchDeliverySlots(): Promise<DeliverySlot[]> {
  try {
    const { data } = await jsonRequest<Row | null>('/orders/slots');
    return optionalList(data, 'slots')
      .map(slotOf)
      .filter(({ label }) => label);
  } catch {
    return [];
  }
}
