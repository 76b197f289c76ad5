import { cachedFetch } from '../foundation/offline/cache';
import { jsonRequest, payloadOf } from '../foundation/requests/transport';
import type { Row } from '../foundation/rows';

/** Reads one of the back office's paths; without a connection the phone's copy answers. */
export async function read<T = Row>(route: string): Promise<T | undefined> {
  return (await cachedFetch(`mfg/get${route}`, async () => (await jsonRequest<T>(route)).data)).data;
}

/** Changes something in the back office. It needs the connection: nothing of it waits on the phone. */
export async function write<T = Row | null>(route: string, body: object = {}): Promise<T> {
  return payloadOf(await jsonRequest<T>(route, { method: 'POST', body }));
}
