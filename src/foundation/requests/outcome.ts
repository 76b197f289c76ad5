import { describeError, isOutcomeUnknown } from './failures';

/** Result of a change, as a value instead of an exception. */
export type Outcome<T extends object = object> = ({ success: true } & T) | Failure;

export type Failure = {
  success: false;
  error: string;
  /** There was no usable answer, so the change may have been made all the same. */
  mayHaveSucceeded?: true;
};

/**
 * Turns a promise into an `Outcome` that never rejects. `fallbackMessage` is the error text for a failure that brings
 * none of its own.
 */
export async function outcomeOf<T extends object>(
  change: Promise<T>,
  fallbackMessage: string,
): Promise<Outcome<T>> {
  try {
    return { success: true, ...(await change) };
  } catch (error) {
    return {
      success: false,
      error: describeError(error, fallbackMessage),
      ...(isOutcomeUnknown(error) && { mayHaveSucceeded: true }),
    };
  }
}

/** The same for a change whose result is not needed. */
export const outcomeWithoutData = (change: Promise<unknown>, fallbackMessage: string): Promise<Outcome> =>
  outcomeOf(
    change.then(() => ({})),
    fallbackMessage,
  );
