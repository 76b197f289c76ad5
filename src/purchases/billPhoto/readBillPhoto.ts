import { describeError, NoAnswerError } from '../../foundation/requests/failures';
import { photos, type PickedFile } from '../../platform/photos';
import type { ScanJob, ScannedBill } from './scanReplies';
import { pollScanJob, startBackgroundScanJob } from '../purchasesClient';
import { clock } from '../../platform/clock';

const POLL_MS = 1500;
const GIVE_UP_MS = 180_000;

/** An error that tells staff why a bill could not be read, with a title for the alert. */
export class ScanProblem extends Error {
  override name = 'ScanProblem';
  readonly title: string;

  constructor(title: string, message: string) {
    super(message);
    this.title = title;
  }
}

/** Texts for the steps of a scan. */
const STEPS: [said: RegExp, shown: string][] = [
  [/match/i, 'Finding your products…'],
  [/analy|vision/i, 'Reading items and rates…'],
  [/upload/i, 'Photo received…'],
];
const stepText = (said: string): string => STEPS.find(([word]) => word.test(said))?.[1] ?? 'Working…';

export type ReadBill = { jobId: string; bill: ScannedBill };

type ScanOptions = {
  onStep: (percent: number, step: string) => void;
  isWanted: () => boolean;
};

async function startJob(file: PickedFile): Promise<string> {
  try {
    return await startBackgroundScanJob(await photos.read(file), file.type);
  } catch (error) {
    throw new ScanProblem('Scan not started', describeError(error, 'Check the internet and try again.'));
  }
}

/** Sends the photo of a bill to be read, and polls for the result. Returns null when it is no longer wanted. */
export async function readBillPhoto(
  file: PickedFile,
  { onStep, isWanted }: ScanOptions,
): Promise<ReadBill | null> {
  const jobId = await startJob(file);
  const startedAt = clock.now();
  while (isWanted()) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    // Timers stop while the app is in the background. The job may have finished in that time, so ask for its state
    // once more before giving up.
    const isLate = clock.now() - startedAt > GIVE_UP_MS;
    let job: ScanJob | undefined;
    let isAnswered = true;
    try {
      job = await pollScanJob(jobId);
    } catch (error) {
      isAnswered = !(error instanceof NoAnswerError);
    }
    if (!isWanted()) return null;
    if (job && job.status !== 'running') {
      if (job.status === 'completed' && job.result) return { jobId, bill: job.result };
      throw new ScanProblem(
        'Could not read the bill',
        job.error || 'Try a clearer photo, or enter it by hand.',
      );
    }
    if (isLate && isAnswered)
      throw new ScanProblem('Scan is taking too long', 'Enter the bill by hand, or try a clearer photo.');
    if (job) onStep(job.progress, stepText(job.step));
  }
  return null;
}
