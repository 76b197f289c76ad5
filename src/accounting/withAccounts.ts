import { isSame } from '../foundation/records/isSame';

/**
 * A change of an entry, with the accounts that stand beside it: whoever comes back finds it where it was to be booked.
 * They go with the last that was typed: by themselves they are no entry.
 */
export function withAccounts<Form extends object>(
  accounts: Partial<Form>,
  change: Partial<Form>,
  now: Form,
  nothing: Form,
): Partial<Form> {
  const names = Object.keys(nothing) as (keyof Form)[];
  const next = { ...now, ...change };
  const isEntered = (name: keyof Form): boolean =>
    name in accounts ? name in change : !isSame(next[name], nothing[name]);
  return names.some(isEntered) ? { ...accounts, ...change } : { ...nothing };
}
