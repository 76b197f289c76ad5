import type { Id } from '../../foundation/records/ids';
import type { AlertModes, AlertStaff, ModeChange, NotifySettings, RingSettings } from './orderAlertsClient';

/** The alert settings as edited on the page, until they are saved. */
export type AlertDraft = {
  ring: RingSettings;
  /** All staff. Those whose phones ring for new orders ring in this order. */
  order: Id[];
  modes: Record<Id, AlertModes>;
};

/** Used until the settings have loaded. */
export const EMPTY_ALERT_DRAFT: AlertDraft = {
  ring: { timeout_sec: 0, rounds: 0, open_delay_min: 0 },
  order: [],
  modes: {},
};

export const alertDraftOf = ({ ring, staff }: NotifySettings): AlertDraft => ({
  ring,
  order: staff.map(({ id }) => id),
  modes: Object.fromEntries(staff.map(({ id, modes }) => [id, modes])),
});

const ringsForNewOrders = ({ modes }: AlertDraft, id: Id): boolean => modes[id]?.new_order === 'ring';

/** The staff whose phones ring for new orders, in their order. */
export const ringingStaffIds = (draft: AlertDraft): Id[] =>
  draft.order.filter((id) => ringsForNewOrders(draft, id));

/**
 * Sets a person's alert mode for one event. If their phone did not ring for new orders before and now does, it becomes
 * the last to ring.
 */
export function withAlertMode(draft: AlertDraft, id: Id, event: string, mode: string): AlertDraft {
  const changed = { ...draft, modes: { ...draft.modes, [id]: { ...draft.modes[id], [event]: mode } } };
  if (event !== 'new_order' || mode !== 'ring' || ringsForNewOrders(draft, id)) return changed;
  const others = draft.order.filter((one) => one !== id);
  const place = others.findLastIndex((one) => ringsForNewOrders(draft, one)) + 1;
  return { ...changed, order: [...others.slice(0, place), id, ...others.slice(place)] };
}

/** Moves a person one place earlier (-1) or later (1) in the ringing order. */
export function movedInRingOrder(draft: AlertDraft, id: Id, by: -1 | 1): AlertDraft {
  const list = ringingStaffIds(draft);
  const place = list.indexOf(id);
  const neighbour = list[place + by];
  if (place < 0 || neighbour === undefined) return draft;
  list[place] = neighbour;
  list[place + by] = id;
  return { ...draft, order: [...list, ...draft.order.filter((one) => !ringsForNewOrders(draft, one))] };
}

/** All modes of all staff, changed or not. */
export const allAlertModes = ({ order, modes }: AlertDraft): ModeChange[] =>
  order.flatMap((id) =>
    Object.entries(modes[id] ?? {}).map(([event, mode]) => ({ staff_id: id, event, mode })),
  );

/** Whether the draft differs from the saved settings. */
export function hasAlertChanges(settings: NotifySettings, draft: AlertDraft): boolean {
  const comparable = (one: AlertDraft): string =>
    JSON.stringify([one.ring, ringingStaffIds(one), settings.staff.map(({ id }) => one.modes[id])]);
  return comparable(draft) !== comparable(alertDraftOf(settings));
}

/** The staff in the order in which the page lists them. For new orders, those who ring come first. */
export function staffByRingOrder(event: string, { staff }: NotifySettings, draft: AlertDraft): AlertStaff[] {
  if (event !== 'new_order') return staff;
  const first = ringingStaffIds(draft);
  const others = draft.order.filter((id) => !ringsForNewOrders(draft, id));
  return [...first, ...others].flatMap((id) => staff.filter((one) => one.id === id));
}
