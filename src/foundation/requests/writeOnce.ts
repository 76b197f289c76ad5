import { newReference } from '../reference';
import { ownerOfWork } from '../session/session';
import { isRefusal } from './failures';
import { jsonRequest, payloadOf } from './transport';

/** As long as this, the same write counts as another try of the one that nobody answered. */
export const RETRY_MINUTES = 10;
const RETRY_MS = RETRY_MINUTES * 60_000;
type Try = {
  client_ref: string;
  until: number;
  /** What it changes; empty for what is new. */
  record: string;
};
const unanswered = new Map<string, Try>();

function recordIn(to: string, entered: { id?: unknown }): string {
  return entered.id ? `${to} ${String(entered.id)}` : '';
}

/**
 * Sends a write that must not be booked twice when somebody presses again after a silence: both tries go
 * under one reference. It is known by its path or action, by who sends it and by what they entered.
 */
export async function sendOnce<T>(
  to: string,
  entered: object,
  send: (client_ref: string) => Promise<T>,
): Promise<T> {
  // Colleagues share a phone, and may well spend the same amount.
  const asked = JSON.stringify([await ownerOfWork(), to, entered]);
  const record = recordIn(to, entered);
  const before = unanswered.get(asked);
  unanswered.delete(asked);
  const client_ref = before && before.until > Date.now() ? before.client_ref : newReference('once');
  try {
    const answer = await send(client_ref);
    // Whoever changes the record back after this does not repeat an earlier try.
    for (const [key, earlier] of unanswered) if (record && earlier.record === record) unanswered.delete(key);
    return answer;
  } catch (error) {
    if (!isRefusal(error)) unanswered.set(asked, { client_ref, record, until: Date.now() + RETRY_MS });
    throw error;
  }
}

/** The same for one of the back office's paths. A time in the body may have moved on by itself: it is not entered. */
export const writeOnce = <T = Record<string, unknown> | null>(
  route: string,
  body: object,
  entered: object = body,
): Promise<T> =>
  sendOnce(route, entered, async (client_ref) =>
    payloadOf(await jsonRequest<T>(route, { method: 'POST', body: { ...body, client_ref } })),
  );
