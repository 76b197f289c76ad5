import { showFailureAlert } from '../foundation/alerts/showSaveErrorAlert';
import type { Outcome } from '../foundation/requests/outcome';
import { haptics } from '../platform/haptics';

/** Vibrates after a success. After a failure, shows the back office's message under the given title. */
export function tellOutcome(outcome: Outcome, failureTitle: string): void {
  if (outcome.success) haptics.success();
  else showFailureAlert(outcome, failureTitle);
}
