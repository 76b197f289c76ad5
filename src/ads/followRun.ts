import { getSteps } from './pilotClient';
import type { AdsRun, AdsStep } from './studio/studioRecords';

/** One that hangs must not be waited for without end. */
const MOST_LOOKS = 300;

type Looking = {
  everyMs: number;
  /** Nobody waits for it any more. */
  isLeft: () => boolean;
  most?: number;
};

/**
 * Looks again and again until something is over, and answers what was seen then; null if that never came. A look
 * that fails says nothing, so the next one follows.
 */
export async function lookUntil<T>(
  look: () => Promise<T>,
  isOver: (seen: T) => boolean,
  { everyMs, isLeft, most = MOST_LOOKS }: Looking,
): Promise<T | null> {
  for (let looks = 0; looks < most && !isLeft(); looks++) {
    if (looks) await new Promise((resolve) => setTimeout(resolve, everyMs));
    if (isLeft()) return null;
    const seen = await look().catch(() => null);
    if (seen && !isLeft() && isOver(seen)) return seen;
  }
  return null;
}

/** Follows work of the ads AI to its end, and tells all steps so far whenever there are more. */
export function followRun(
  runId: string,
  onSteps: (steps: AdsStep[]) => void,
  looking: Looking,
): Promise<AdsRun | null> {
  let steps: AdsStep[] = [];
  const look = async (): Promise<AdsRun> => {
    const run = await getSteps(runId, steps.at(-1)?.id);
    if (run.steps.length && !looking.isLeft()) {
      steps = [...steps, ...run.steps];
      onSteps(steps);
    }
    return run;
  };
  return lookUntil(look, ({ status }) => status !== 'running', looking);
}
