import { showInAppToast, tellFailure } from '../../foundation/alerts/alertStore';
import { reasonOf } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import type { Sent } from '../partyWrites';

/** Shows whether a change was saved, queued on the phone or refused. Returns false if it failed. */
export async function tellSent(
  write: Promise<Sent>,
  done: string,
  title: string,
  otherwise: string,
): Promise<boolean> {
  try {
    const { queued } = await write;
    haptics.success();
    showInAppToast(queued ? 'info' : 'success', queued ? `${done} — syncs when the internet is back` : done);
    return true;
  } catch (problem) {
    tellFailure(title, reasonOf(problem, otherwise));
    return false;
  }
}
