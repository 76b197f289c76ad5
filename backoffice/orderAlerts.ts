import type { Staff } from './shop.ts';

const EVENTS = {
  new_order: ['ring', 'quiet', 'off'],
  order_alert: ['quiet', 'off'],
  order_cancelled: ['quiet', 'off'],
};

export type AlertEvent = keyof typeof EVENTS;
type Modes = Record<AlertEvent, string>;

export const ALERT_EVENTS = Object.entries(EVENTS).map(([key, modes]) => ({ key: key as AlertEvent, modes }));

/** Who is notified about orders, and how. */
export type OrderAlerts = {
  ring: { timeout_sec: number; rounds: number; open_delay_min: number };
  /** The ids of all staff, in the order in which their phones ring. */
  order: number[];
  modes: Record<number, Modes>;
  /** The phones on which staff signed in before the demo started. */
  phones: Record<number, { app_version: string; notifications_enabled: string }>;
};

const modesOf = (role: string): Modes => {
  if (['manager', 'salesman', 'packer'].includes(role))
    return { new_order: 'ring', order_alert: 'quiet', order_cancelled: 'quiet' };
  const mode = role === 'owner' ? 'quiet' : 'off';
  return { new_order: mode, order_alert: mode, order_cancelled: mode };
};

export const createOrderAlerts = (staff: Staff[]): OrderAlerts => ({
  ring: { timeout_sec: 60, rounds: 2, open_delay_min: 0 },
  order: staff.map(({ id }) => id),
  modes: Object.fromEntries(staff.map(({ id, role }) => [id, modesOf(role)])),
  phones: {
    1: { app_version: '1.3.7', notifications_enabled: '1' },
    2: { app_version: '1.3.7', notifications_enabled: '1' },
    3: { app_version: '1.3.5', notifications_enabled: '1' },
    4: { app_version: '1.3.7', notifications_enabled: '0' },
  },
});
