import { num } from '../../foundation/texts/numbers';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import type { Row } from '../../foundation/records/rows';
import { salesPost } from '../../foundation/requests/transport';
import { pickTexts, textOf } from '../../foundation/texts/text';

const BLANK = {
  to_name: '',
  to_phone: '',
  to_address: '',
  to_landmark: '',
  to_city: '',
  to_state: '',
  to_pincode: '',
  /** The coordinates of the door: both are set, or none. */
  to_lat: '',
  to_lng: '',
  /** The order or bill that is in the parcel. */
  order_no: '',
  pieces: '',
  /** With its unit, for example "1.5 kg". */
  weight: '',
  /** Collected at the door; a parcel is prepaid unless this is above 0. */
  cod_amount: '',
  note: '',
  copies: '1',
};

/** The form for a parcel's label, with the back office's names for its fields. */
export type ShipForm = typeof BLANK & {
  /** The back office also saves the customer with this address and pin. */
  save_to_crm: boolean;
};

export const EMPTY_SHIP: ShipForm = { ...BLANK, save_to_crm: true };

type ShipLabel = Record<
  /** The label as a picture, and as a job for the label printer; both in base64, and empty when there is none. */
  'pngB64' | 'tsplB64',
  string
>;

/** Requests a parcel's label, which the back office draws. */
export async function renderShippingLabel({ save_to_crm, ...texts }: ShipForm): Promise<ShipLabel> {
  const answer = await salesPost<Row | null>(
    'kq_render_shipping_label',
    { ...texts, copies: texts.copies || '1', size: '100x150', save_to_crm: save_to_crm ? '1' : '0' },
    { timeoutMs: 45_000 },
  );
  return { pngB64: textOf(answer?.png_b64), tsplB64: textOf(answer?.tspl_b64) };
}

export type ShipLocation = GeoPosition & Record<'address' | 'city' | 'state' | 'pincode', string>;

/**
 * Looks up the address of a position, or the position that a map link leads to. `lat` and `lng` are 0 if
 * nothing was found.
 */
export async function shipLocate(point: { url: string } | GeoPosition): Promise<ShipLocation> {
  const answer = (await salesPost<Row | null>('kq_ship_locate', { ...point }, { timeoutMs: 20_000 })) ?? {};
  return {
    lat: num(answer.lat),
    lng: num(answer.lng),
    ...pickTexts(answer, 'address', 'city', 'state', 'pincode'),
  };
}
