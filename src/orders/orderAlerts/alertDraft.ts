import type { Id } from '../../foundation/records/ids';
import type { AlertModes, AlertStaff, ModeChange, NotifySettings, RingSettings } from './orderAlertsClient';

/** What somebody makes of the settings until it is saved. */
export type AlertDraft = {
  ring: RingSettings;
  /** Everybody; who rings for new orders does so in this order. */
  order: Id[];
  modes: Record<Id, AlertModes>;
};

/** As long as the settings have not come. */
export const NO_ALERTS: AlertDraft = {
  ring: { timeout_sec: 0, rounds: 0, open_delay_min: 0 },
  order: [],
  modes: {},
};

export const alertDraftOf = ({ ring, staff }: NotifySettings): AlertDraft => ({
  ring,
  order: staff.map(({ id }) => id),
  modes: Object.fromEntries(staff.map(({ id, modes }) => [id, modes])),
});

const rings = ({ modes }: AlertDraft, id: Id): boolean => modes[id]?.new_order === 'ring';

/** Who rings for new orders, the first one first. */
export const ringListOf = (draft: AlertDraft): Id[] => draft.order.filter((id) => rings(draft, id));

/** Who newly rings comes last; who no longer does keeps their place among the others. */
export function withMode(draft: AlertDraft, id: Id, event: string, mode: string): AlertDraft {
  const changed = { ...draft, modes: { ...draft.modes, [id]: { ...draft.modes[id], [event]: mode } } };
  if (event !== 'new_order' || mode !== 'ring' || rings(draft, id)) return changed;
  const others = draft.order.filter((one) => one !== id);
  const place = others.findLastIndex((one) => rings(draft, one)) + 1;
  return { ...changed, order: [...others.slice(0, place), id, ...others.slice(place)] };
}

/** Lets somebody ring one turn earlier (-1) or later (1). */
export function withTurn(draft: AlertDraft, id: Id, by: -1 | 1): AlertDraft {
  const list = ringListOf(draft);
  const place = list.indexOf(id);
  const neighbour = list[place + by];
  if (place < 0 || neighbour === undefined) return draft;
  list[place] = neighbour;
  list[place + by] = id;
  return { ...draft, order: [...list, ...draft.order.filter((one) => !rings(draft, one))] };
}

/** Every mode of everybody, changed or not. */
export const changesOf = ({ order, modes }: AlertDraft): ModeChange[] =>
  order.flatMap((id) =>
    Object.entries(modes[id] ?? {}).map(([event, mode]) => ({ staff_id: id, event, mode })),
  );

/** Whether saving would change anything. */
export function isChanged(settings: NotifySettings, draft: AlertDraft): boolean {
  const told = (one: AlertDraft): string =>
    JSON.stringify([one.ring, ringListOf(one), settings.staff.map(({ id }) => one.modes[id])]);
  return told(draft) !== told(alertDraftOf(settings));
}

/** Who rings for new orders by their turns, then the others; for any other event everybody as listed. */
export function staffFor(event: string, { staff }: NotifySettings, draft: AlertDraft): AlertStaff[] {
  if (event !== 'new_order') return staff;
  const first = ringListOf(draft);
  const others = draft.order.filter((id) => !rings(draft, id));
  return [...first, ...others].flatMap((id) => staff.filter((one) => one.id === id));
}
