import { lastTen } from '../foundation/texts/mobile';

/** Whoever a sale, a parcel or a drop is for, as far as anything is known of them. */
export type Person = { id?: number; mobile?: string; name?: string; address?: string };

const written = (text = ''): string => text.trim().replace(/\s+/g, ' ').toLowerCase();

/**
 * Whether a form that was for one person is for another by now. What was looked up, asked or agreed for the first goes
 * with them: their door and its pin, dues, GST number, cash on delivery. The goods, and what was given for them, stay.
 */
export function isSomebodyElse(before: Person, now: Person): boolean {
  if ((before.id ?? 0) > 0 && (now.id ?? 0) > 0) return before.id !== now.id;
  const isOther = (one: string, other: string): boolean => one !== '' && other !== '' && one !== other;
  const [had, has] = [lastTen(before.mobile), lastTen(now.mobile)];
  const keeps = (field: 'name' | 'address'): boolean =>
    written(before[field]) !== '' && written(before[field]) === written(now[field]);
  // Who keeps name and house has had a digit corrected.
  if (isOther(had, has)) return !(keeps('name') && keeps('address'));
  if (had && has) return false;
  return (['name', 'address'] as const).every((field) =>
    isOther(written(before[field]), written(now[field])),
  );
}

/** The same for what is brought to a door: another name and house with the same number is a relative's. */
export const isSomewhereElse = (before: Person, now: Person): boolean =>
  isSomebodyElse(before, now) || isSomebodyElse({ ...before, mobile: '' }, now);
