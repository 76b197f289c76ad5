import { tellNotDone } from '../foundation/alerts/tellNotBooked';
import type { Outcome } from '../foundation/requests/outcome';
import { haptics } from '../platform/haptics';

/** Tells how something ended: a refusal under its title, in the back office's words. */
export function tellOutcome(outcome: Outcome, refused: string): void {
  if (outcome.success) haptics.success();
  else tellNotDone(outcome, refused);
}
