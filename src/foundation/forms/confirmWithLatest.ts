import { askAndWait, type AwaitedQuestion } from '../alerts/alertStore';
import { isJsonEqual } from '../records/isJsonEqual';
import { netStatus } from '../requests/netStatus';
import { withSoftTimeout } from '../turns/withSoftTimeout';

/**
 * How long to wait for the latest version. If it does not arrive in time, the answer already given counts, and the
 * back office still checks the request.
 */
const READ_TIMEOUT_MS = 4000;

/**
 * Asks for confirmation before something that cannot be undone. `ask` creates the question from the record that is on
 * the screen, or returns the answer if no question is needed. Then the record is read again. If it now leads to a
 * different question, because a colleague has changed it, the user is asked that one too. Returns undefined if the user
 * cancels.
 *
 *     const answer = await confirmWithLatest(order, () => orderNow(order.id), askToCancel);
 */
export async function confirmWithLatest<Value, Answer extends string>(
  shown: Value,
  readNow: () => Promise<Value>,
  ask: (value: Value) => AwaitedQuestion<Answer> | Answer,
): Promise<Answer | undefined> {
  let question = ask(shown);
  for (;;) {
    const answer = typeof question === 'string' ? question : await askAndWait(question);
    if (!answer || !netStatus.isOnline()) return answer;
    const now = await withSoftTimeout(READ_TIMEOUT_MS, readNow()).catch(() => undefined);
    const next = now === undefined ? question : ask(now);
    if (isJsonEqual(next, question)) return answer;
    question = next;
  }
}
