import { haptics } from '../../platform/haptics';
import { describeError, isOutcomeUnknown } from '../requests/failures';
import type { Failure } from '../requests/outcome';
import { showErrorAlert } from './alertStore';

const NO_PROPER_ANSWER = 'The back office gave no proper answer.';

/**
 * Reports a failed write. If the back office never answered (`mayHaveSucceeded`), it may have booked the write all the
 * same, so the alert tells how to avoid booking it twice. It does not rely on the idempotency key, because not every
 * back office checks that for every write.
 */
export function showFailureAlert(
  { error, mayHaveSucceeded }: Pick<Failure, 'error' | 'mayHaveSucceeded'>,
  title: string,
): void {
  haptics.error();
  if (mayHaveSucceeded)
    showErrorAlert(
      'No Answer',
      `${error}\n\nIt may have gone through all the same. Look at the list before you press again.`,
    );
  else showErrorAlert(title, error || 'Try again');
}

/** Reports a failed write by the error that it threw. */
export function showSaveErrorAlert(
  error: unknown,
  title = 'Not Saved',
  /** The message if the back office refused without a reason. */
  fallbackReason = NO_PROPER_ANSWER,
): void {
  if (isOutcomeUnknown(error))
    showFailureAlert({ error: describeError(error, NO_PROPER_ANSWER), mayHaveSucceeded: true }, title);
  else showFailureAlert({ error: describeError(error, fallbackReason) }, title);
}
