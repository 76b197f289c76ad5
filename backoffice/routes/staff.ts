import type { Actions } from '../server.ts';

/** Presence of the staff and the shop's switches. */
export const staff: Actions = {
  kq_staff_heartbeat: ({ shop, staff: person, fields }) => {
    shop.heartbeats.push({ staffId: person.id, at: Date.now(), fields });
  },
  kq_log_disconnect: ({ shop, staff: person, fields }) => {
    shop.disconnects.push({ staffId: person.id, at: Date.now(), fields });
  },
  kq_get_availability: ({ shop }) => shop.availability,
};
