import { getSteps } from './pilotClient';
import type { AdsRun, AdsStep } from './studio/studioRecords';

/** The most requests for one run, in case it never ends. */
const MAX_REQUESTS = 300;

type PollOptions = {
  everyMs: number;
  /** Returns true once the page was left, which ends the polling. */
  isLeft: () => boolean;
  maxRequests?: number;
};

/**
 * Polls until `isOver` accepts an answer, and returns that answer. Returns null if the page is left or
 * `maxRequests` is reached before. A failed request does not end the polling.
 */
export async function pollUntil<T>(
  look: () => Promise<T>,
  isOver: (seen: T) => boolean,
  { everyMs, isLeft, maxRequests = MAX_REQUESTS }: PollOptions,
): Promise<T | null> {
  for (let looks = 0; looks < maxRequests && !isLeft(); looks++) {
    if (looks) await new Promise((resolve) => setTimeout(resolve, everyMs));
    if (isLeft()) return null;
    const seen = await look().catch(() => null);
    if (seen && !isLeft() && isOver(seen)) return seen;
  }
  return null;
}

/** Polls a run of the ads AI until it ends. Whenever there are new steps, `onSteps` gets all steps so far. */
export function pollAdsRun(
  runId: string,
  onSteps: (steps: AdsStep[]) => void,
  options: PollOptions,
): Promise<AdsRun | null> {
  let steps: AdsStep[] = [];
  const look = async (): Promise<AdsRun> => {
    const run = await getSteps(runId, steps.at(-1)?.id);
    if (run.steps.length && !options.isLeft()) {
      steps = [...steps, ...run.steps];
      onSteps(steps);
    }
    return run;
  };
  return pollUntil(look, ({ status }) => status !== 'running', options);
}
