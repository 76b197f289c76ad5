import { ALERT_EVENTS, type AlertEvent, type OrderAlerts } from '../orderAlerts.ts';
import { Refusal, requirePermission } from '../refusal.ts';
import type { Actions, Call } from '../server.ts';

/** The settings as their page needs them, with the staff in the order in which their phones ring. */
function settings({ shop }: Call) {
  const { ring, order, modes, phones } = shop.orderAlerts;
  const phoneOf = (staffId: number) => {
    const signedIn = [...shop.pushes.phones.values()].findLast((phone) => phone.staffId === staffId);
    if (!signedIn) return phones[staffId];
    const { app_version, notif_enabled } = signedIn.fields;
    return { app_version, notifications_enabled: notif_enabled };
  };
  return {
    ring,
    staff: order.flatMap((staffId) => {
      const person = shop.staff.find(({ id }) => id === staffId);
      if (!person) return [];
      const { id, name, role } = person;
      const phone = phoneOf(id);
      return [{ id, name, role, has_token: !!phone, modes: modes[id], ...phone }];
    }),
    events: ALERT_EVENTS,
  };
}

type Change = { staff_id: number; event: AlertEvent; mode: string };

export const orderAlerts: Actions = {
  kq_get_notify_settings: (call) => {
    requirePermission('page_order_alerts', call);
    return settings(call);
  },
  kq_save_notify_settings: (call) => {
    requirePermission('page_order_alerts', call);
    const { timeout_sec, rounds, open_delay_min, ring_order = '[]', changes = '[]' } = call.fields;
    const alerts = call.shop.orderAlerts;
    const modes = structuredClone(alerts.modes);
    for (const { staff_id, event, mode } of JSON.parse(changes) as Change[]) {
      if (!ALERT_EVENTS.find(({ key }) => key === event)?.modes.includes(mode) || !modes[staff_id])
        throw new Refusal('These settings are not known here.');
      modes[staff_id][event] = mode;
    }
    const ringing = (JSON.parse(ring_order) as unknown[]).map(Number);
    Object.assign(alerts, {
      modes,
      ring: {
        timeout_sec: Number(timeout_sec),
        rounds: Number(rounds),
        open_delay_min: Number(open_delay_min),
      },
      order: [...ringing, ...alerts.order.filter((id) => !ringing.includes(id))],
    } satisfies Partial<OrderAlerts>);
    return settings(call);
  },
};
