import { cachedFetch } from '../foundation/offline/cache';
import { newReference } from '../foundation/reference';
import { isRefusal } from '../foundation/requests/failures';
import { jsonRequest, payloadOf } from '../foundation/requests/transport';
import type { Row } from './rows';

/** Reads one of the back office's paths; without a connection the phone's copy answers. */
export async function read<T = Row>(route: string): Promise<T | undefined> {
  return (await cachedFetch(`mfg/get${route}`, async () => (await jsonRequest<T>(route)).data)).data;
}

/** Changes something in the back office. It needs the connection: nothing of it waits on the phone. */
export async function write<T = Row | null>(route: string, body: object = {}): Promise<T> {
  return payloadOf(await jsonRequest<T>(route, { method: 'POST', body }));
}

/** As long as this, the same write counts as another try of the one that nobody answered. */
const RETRY_MS = 10 * 60_000;
const unanswered = new Map<string, { client_ref: string; until: number }>();

/**
 * A write that must not be booked twice when somebody presses again after a silence. It is known by what
 * they entered: a time in the body may have moved on by itself.
 */
export async function writeOnce<T = Row | null>(
  route: string,
  body: object,
  entered: object = body,
): Promise<T> {
  const asked = route + JSON.stringify(entered);
  const before = unanswered.get(asked);
  unanswered.delete(asked);
  const client_ref = before && before.until > Date.now() ? before.client_ref : newReference('fac');
  try {
    return await write<T>(route, { ...body, client_ref });
  } catch (error) {
    if (!isRefusal(error)) unanswered.set(asked, { client_ref, until: Date.now() + RETRY_MS });
    throw error;
  }
}
