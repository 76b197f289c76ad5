import { showErrorAlert, showInAppToast } from '../../foundation/alerts/alertStore';
import { describeError } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import type { PartyWriteResult } from '../partyWrites';

/** Shows whether a change was saved, queued on the phone or refused. Returns false if it failed. */
export async function showWriteResult(
  write: Promise<PartyWriteResult>,
  done: string,
  title: string,
  fallbackError: string,
): Promise<boolean> {
  try {
    const { queued } = await write;
    haptics.success();
    showInAppToast(queued ? 'info' : 'success', queued ? `${done} — syncs when the internet is back` : done);
    return true;
  } catch (problem) {
    showErrorAlert(title, describeError(problem, fallbackError));
    return false;
  }
}
