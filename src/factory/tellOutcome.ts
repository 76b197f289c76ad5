import { tellFailure } from '../foundation/alerts/alertStore';
import type { Outcome } from '../foundation/requests/outcome';
import { haptics } from '../platform/haptics';

/** Tells how something ended: a refusal under its title, in the back office's words. */
export function tellOutcome(outcome: Outcome, refused: string): void {
  if (outcome.success) return haptics.success();
  haptics.error();
  tellFailure(refused, outcome.error);
}
