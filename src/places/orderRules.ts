import { num } from '../foundation/texts/numbers';
import { jsonRequest } from '../foundation/requests/transport';
import { listIn, type Row } from '../foundation/records/rows';
import { textOf } from '../foundation/texts/text';

/** What the back office says to a new order of this amount at this place. */
export type OrderRules = {
  ok: boolean;
  /** Why not. */
  error?: string;
  /** "courier" for a parcel; anything else means the shop's own rider. */
  lane?: string;
  deliveryCharge?: number;
  shippingFee?: number;
  distanceKm?: number;
  /** The place is no exact pin. */
  unverified?: boolean;
  /** Outside the town: a parcel needs the postal code in the address. */
  needsPincode?: boolean;
  courier?: { etaDays: number; eddLabel: string };
  codBlockedReason?: string;
  /** "COD" among them when it is offered. */
  allowedPayments?: string[];
  mustSchedule?: boolean;
  shopOpen?: boolean;
};

type Question = {
  subtotal: number;
  lat?: number;
  lng?: number;
  pincode?: string;
  grams?: number;
  gift?: boolean;
  pickup?: boolean;
};

/** Null when there is no answer: the checkout then goes by what the salesman knows. */
export async function fetchOrderRules(question: Question): Promise<OrderRules | null> {
  const { subtotal, lat, lng, pincode, grams, gift, pickup } = question;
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
  /** Places left. */
  remaining: num(slot.remaining),
  pickable: !!slot.pickable,
});

/** Today's delivery slots; none when they cannot be read. */
export async function fetchDeliverySlots(): Promise<DeliverySlot[]> {
  try {
    const { data } = await jsonRequest<Row | null>('/orders/slots');
    return listIn(data, 'slots')
      .map(slotOf)
      .filter(({ label }) => label);
  } catch {
    return [];
  }
}
