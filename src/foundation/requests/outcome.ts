import { reasonOf } from './failures';

/** How a change ended, for the person who asked for it. */
export type Outcome<T extends object = object> = ({ success: true } & T) | { success: false; error: string };

/** Waits for a change; a failure is told in its own words, or in the given ones when it has none. */
export async function outcomeOf<T extends object>(
  change: Promise<T>,
  otherwise: string,
): Promise<Outcome<T>> {
  try {
    return { success: true, ...(await change) };
  } catch (error) {
    return { success: false, error: reasonOf(error, otherwise) };
  }
}

/** Waits for a change that brings nothing back. */
export const doneOr = (change: Promise<unknown>, otherwise: string): Promise<Outcome> =>
  outcomeOf(
    change.then(() => ({})),
    otherwise,
  );
