import { isNetworkError, isRefusal, isUnauthorizedError, UnreadableError } from '../requests/failures';
import { netStatus } from '../requests/netStatus';
import { testConnection } from './testConnection';

/**
 * Whether to go on with the next waiting job after one has failed. Yes after a refusal, which concerns only that
 * job. No if the connection is lost or the session has expired. After an unreadable answer a small test request
 * decides: if it gets an answer, the back office works, and only the failed job is the problem.
 */
export async function canSendNextJob(error: unknown): Promise<boolean> {
  if (isNetworkError(error)) netStatus.markOffline();
  if (isNetworkError(error) || isUnauthorizedError(error)) return false;
  if (!(error instanceof UnreadableError)) return true;
  return testConnection(8_000).then(() => true, isRefusal);
}
