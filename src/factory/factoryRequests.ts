import { cachedFetch } from '../foundation/offline/cache';
import { jsonRequest, payloadOf } from '../foundation/requests/transport';
import type { Row } from './rows';

/** Reads below "/manufacturing"; without a connection the phone's copy answers. */
export async function read<T = Row>(path: string): Promise<T | undefined> {
  const route = `/manufacturing${path}`;
  return (await cachedFetch(`mfg/get${route}`, async () => (await jsonRequest<T>(route)).data)).data;
}

/** Changes something below "/manufacturing". It needs the connection: nothing of it waits on the phone. */
export async function write<T = Row | null>(path: string, body: object = {}): Promise<T> {
  return payloadOf(await jsonRequest<T>(`/manufacturing${path}`, { method: 'POST', body }));
}
