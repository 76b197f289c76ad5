import { newReference } from '../reference';
import { isRefusal } from './failures';
import { jsonRequest, payloadOf } from './transport';

/** As long as this, the same write counts as another try of the one that nobody answered. */
export const RETRY_MINUTES = 10;
const RETRY_MS = RETRY_MINUTES * 60_000;
const unanswered = new Map<string, { client_ref: string; until: number }>();

/**
 * Sends a write that must not be booked twice when somebody presses again after a silence: both tries go
 * under one reference. It is known by its path or action and by what they entered.
 */
export async function sendOnce<T>(
  to: string,
  entered: object,
  send: (client_ref: string) => Promise<T>,
): Promise<T> {
  const asked = to + JSON.stringify(entered);
  const before = unanswered.get(asked);
  unanswered.delete(asked);
  const client_ref = before && before.until > Date.now() ? before.client_ref : newReference('once');
  try {
    return await send(client_ref);
  } catch (error) {
    if (!isRefusal(error)) unanswered.set(asked, { client_ref, until: Date.now() + RETRY_MS });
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
