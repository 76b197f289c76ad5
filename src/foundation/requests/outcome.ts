import { isUnanswered, reasonOf } from './failures';

/** How a change ended, for the person who asked for it. */
export type Outcome<T extends object = object> = ({ success: true } & T) | Failure;

export type Failure = {
  success: false;
  error: string;
  /** There was no proper answer: it may have been carried out all the same. */
  isOpen?: true;
};

/** Waits for a change; a failure is told in its own words, or in the given ones when it has none. */
export async function outcomeOf<T extends object>(
  change: Promise<T>,
  otherwise: string,
): Promise<Outcome<T>> {
  try {
    return { success: true, ...(await change) };
  } catch (error) {
    return {
      success: false,
      error: reasonOf(error, otherwise),
      ...(isUnanswered(error) && { isOpen: true }),
    };
  }
}

/** Waits for a change that brings nothing back. */
export const doneOr = (change: Promise<unknown>, otherwise: string): Promise<Outcome> =>
  outcomeOf(
    change.then(() => ({})),
    otherwise,
  );
