import { num } from '../foundation/texts/numbers';
import { jsonRequest } from '../foundation/requests/transport';
import { requireList, type Row } from '../foundation/records/rows';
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
    return (await jsonRequest<OrderRules>(`/orders/rules?${query}`)).data || null;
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
  pickable: !!slot.pickable,
});

/** Today's delivery slots, or an empty list if they cannot be read. */
export async function fetchDeliverySlots(): Promise<DeliverySlot[]> {
  try {
    const { data } = await jsonRequest<Row | null>('/orders/slots');
    return requireList(data, 'slots')
      .map(slotOf)
      .filter(({ label }) => label);
  } catch {
    return [];
  }
}
