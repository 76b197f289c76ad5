import { answerTo, type Question } from '../alerts/alertStore';
import { isSame } from '../records/isSame';
import { netStatus } from '../requests/netStatus';
import { unlessSlow } from '../turns/unlessSlow';

/** On a line that hangs nobody waits longer for the news: the back office has the last word. */
const LOOK_MS = 4000;

/**
 * Asks somebody before what nobody can take back. The question is made of the record that they see, or there is nothing
 * to ask and only an answer. Then the record is read anew: where it asks something else by now, because a colleague was
 * faster, they are asked that. `ask` hears what they have just said. Undefined when nothing is to be done.
 *
 *     const answer = await finalAnswer(order, () => orderNow(order.id), askToCancel);
 */
export async function finalAnswer<Value, Answer extends string>(
  shown: Value,
  readNow: () => Promise<Value>,
  ask: (value: Value, said?: Answer) => Question<Answer> | Answer,
): Promise<Answer | undefined> {
  let asked = ask(shown);
  for (;;) {
    const answer = typeof asked === 'string' ? asked : await answerTo(asked);
    if (!answer || !netStatus.isOnline()) return answer;
    const now = await unlessSlow(LOOK_MS, readNow()).catch(() => undefined);
    const next = now === undefined ? asked : ask(now, typeof asked === 'string' ? undefined : answer);
    if (isSame(next, asked)) return answer;
    asked = next;
  }
}
