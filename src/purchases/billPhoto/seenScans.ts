import { orderedStore } from '../../foundation/storage/orderedStore';
import type { ScannedBill, ScanJob } from './scanReplies';
import { fetchRecentScanJobs } from '../purchasesClient';

const MOST = 30;

/** The scans that somebody has opened or put away, the last one first. */
const seen = orderedStore<string>('purchases/seenScanJobs', (id) => typeof id === 'string');

export const markSeen = (id: string): Promise<unknown> =>
  seen.change((ids) => [id, ...ids.filter((one) => one !== id)].slice(0, MOST)).catch(() => {});

type FinishedJob = ScanJob & { result: ScannedBill };

/** A bill that was read while nobody waited for it any more. */
export async function findUnseenScan(): Promise<FinishedJob | undefined> {
  const [jobs, ids] = await Promise.all([fetchRecentScanJobs(), seen.read()]);
  return jobs.find(
    (job): job is FinishedJob => job.status === 'completed' && !!job.result && !ids.includes(job.id),
  );
}
