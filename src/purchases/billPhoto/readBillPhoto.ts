import { NoAnswerError, reasonOf } from '../../foundation/requests/failures';
import { type PickedFile, photos } from '../../platform/photos';
import type { ScannedBill, ScanJob } from './scanReplies';
import { pollScanJob, startBackgroundScanJob } from '../purchasesClient';
import { clock } from '../../platform/clock';

const POLL_MS = 1500;
const GIVE_UP_MS = 180_000;

/** Why a bill could not be read, for the person who waits. */
export class ScanProblem extends Error {
  override name = 'ScanProblem';
  readonly title: string;

  constructor(title: string, message: string) {
    super(message);
    this.title = title;
  }
}

/** What the reader is at, in words for people. */
const STEPS: [said: RegExp, shown: string][] = [
  [/match/i, 'Finding your products…'],
  [/analy|vision/i, 'Reading items and rates…'],
  [/upload/i, 'Photo received…'],
];
const shownStep = (said: string): string => STEPS.find(([word]) => word.test(said))?.[1] ?? 'Working…';

export type ReadBill = { jobId: string; bill: ScannedBill };

type Waiting = {
  onStep: (percent: number, step: string) => void;
  isWanted: () => boolean;
};

async function start(file: PickedFile): Promise<string> {
  try {
    return await startBackgroundScanJob(await photos.read(file), file.type);
  } catch (error) {
    throw new ScanProblem('Scan not started', reasonOf(error, 'Check the internet and try again.'));
  }
}

/** Has the picture of a bill read, which takes some polls. Null when nobody waits for it any more. */
export async function readBillPhoto(
  file: PickedFile,
  { onStep, isWanted }: Waiting,
): Promise<ReadBill | null> {
  const jobId = await start(file);
  const startedAt = clock.now();
  while (isWanted()) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    // A phone stands still while it is put away: only what is heard after that says whether time is up.
    const isLate = clock.now() - startedAt > GIVE_UP_MS;
    let job: ScanJob | undefined;
    let isHeard = true;
    try {
      job = await pollScanJob(jobId);
    } catch (error) {
      isHeard = !(error instanceof NoAnswerError);
    }
    if (!isWanted()) return null;
    if (job && job.status !== 'running') {
      if (job.status === 'completed' && job.result) return { jobId, bill: job.result };
      throw new ScanProblem(
        'Could not read the bill',
        job.error || 'Try a clearer photo, or enter it by hand.',
      );
    }
    if (isLate && isHeard)
      throw new ScanProblem('Scan is taking too long', 'Enter the bill by hand, or try a clearer photo.');
    if (job) onStep(job.progress, shownStep(job.step));
  }
  return null;
}
