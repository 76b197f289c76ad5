import { createListStore } from '../../foundation/storage/createListStore';
import type { ScanJob, ScannedBill } from './scanReplies';
import { fetchRecentScanJobs } from '../purchasesClient';

const MAX_REMEMBERED = 30;

/** Ids of the scans that staff have opened or dismissed, the latest first. */
const seen = createListStore<string>('purchases/seenScanJobs', (id) => typeof id === 'string');

export const markSeen = (id: string): Promise<unknown> =>
  seen.change((ids) => [id, ...ids.filter((one) => one !== id)].slice(0, MAX_REMEMBERED)).catch(() => {});

type FinishedJob = ScanJob & { result: ScannedBill };

/** Finds a finished scan that was neither opened nor dismissed yet. */
export async function findUnseenScan(): Promise<FinishedJob | undefined> {
  const [jobs, ids] = await Promise.all([fetchRecentScanJobs(), seen.read()]);
  return jobs.find(
    (job): job is FinishedJob => job.status === 'completed' && !!job.result && !ids.includes(job.id),
  );
}
