import { isNetworkError, isRefusal, isSignedOutRefusal, UnreadableError } from '../requests/failures';
import { netStatus } from '../requests/netStatus';
import { probe } from './probe';

/**
 * Whether to send what waits behind a write that failed. A refusal concerns that write alone; a lost line
 * and an ended sign-in hold back the rest as well. After an answer that says nothing a small question
 * tells: either the back office is in trouble, or it works and only cannot take this one.
 */
export async function mayGoOn(error: unknown): Promise<boolean> {
  if (isNetworkError(error)) netStatus.markOffline();
  if (isNetworkError(error) || isSignedOutRefusal(error)) return false;
  if (!(error instanceof UnreadableError)) return true;
  return probe(8_000).then(() => true, isRefusal);
}
