import { newReference } from '../reference';
import { isRefusal } from './failures';
import { jsonRequest, payloadOf } from './transport';

/** As long as this, the same write counts as another try of the one that nobody answered. */
const RETRY_MS = 10 * 60_000;
const unanswered = new Map<string, { client_ref: string; until: number }>();

/**
 * A write that must not be booked twice when somebody presses again after a silence. It is known by what
 * they entered: a time in the body may have moved on by itself.
 */
export async function writeOnce<T = Record<string, unknown> | null>(
  route: string,
  body: object,
  entered: object = body,
): Promise<T> {
  const asked = route + JSON.stringify(entered);
  const before = unanswered.get(asked);
  unanswered.delete(asked);
  const client_ref = before && before.until > Date.now() ? before.client_ref : newReference('once');
  try {
    return payloadOf(await jsonRequest<T>(route, { method: 'POST', body: { ...body, client_ref } }));
  } catch (error) {
    if (!isRefusal(error)) unanswered.set(asked, { client_ref, until: Date.now() + RETRY_MS });
    throw error;
  }
}
