import { Refusal } from '../refusal.ts';
import { serverTime } from '../time.ts';
import type { Actions } from '../server.ts';
import type { Shop } from '../shop.ts';

const RUSH_MS = 6 * 3_600_000;

/** Ends a rush hour whose time is over. */
function availabilityOf({ availability }: Shop): Shop['availability'] {
  const { rush_ends_at: end } = availability;
  if (end && end <= serverTime(Date.now()))
    Object.assign(availability, { is_rush_hour: 0, rush_ends_at: '' });
  return availability;
}

/** Heartbeats of the staff's phones, and the shop's switches for opening and rush hours. */
export const staff: Actions = {
  kq_staff_heartbeat: ({ shop, staff: person, fields }) => {
    shop.heartbeats.push({ staffId: person.id, fields });
  },
  kq_log_disconnect: ({ shop, staff: person, fields }) => {
    shop.disconnects.push({ staffId: person.id, fields });
  },
  kq_get_availability: ({ shop }) => availabilityOf(shop),
  kq_set_availability: ({ shop, fields }) => {
    const { is_rush_hour: rush, local_instant_enabled: instant, shop_status: status } = fields;
    if (status && !['open', 'auto', 'closed'].includes(status)) throw new Refusal('Unknown shop status.');
    if (rush) {
      shop.availability.is_rush_hour = Number(rush);
      shop.availability.rush_ends_at = rush === '1' ? serverTime(Date.now() + RUSH_MS) : '';
    }
    if (instant) shop.availability.local_instant_enabled = Number(instant);
    if (status) shop.availability.shop_status = status;
    return shop.availability;
  },
};
