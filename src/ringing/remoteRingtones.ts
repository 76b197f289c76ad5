import { JSON_API_URL } from '../foundation/config';
import { readStoredValue } from '../foundation/storage/storedValue';
import { isNetworkError } from '../foundation/requests/failures';
import { type ApiEnvelope, requestWithoutNetStatus } from '../foundation/requests/transport';
import { singleFlight } from '../foundation/turns/singleFlight';
import { files } from '../platform/files';
import { keyValue } from '../platform/keyValue';

/** Maps the back office's names of the tones to the names that are used here. */
const KINDS = {
  salesman_order_ring: 'order_ring',
  salesman_chat_message: 'chat_message',
  salesman_push_general: 'push_general',
} as const;

type ToneKind = (typeof KINDS)[keyof typeof KINDS];

const FOLDER = 'tones/';
const fileOf = (kind: ToneKind): string => `${FOLDER}tone_${kind}.mp3`;

/** URL of each tone by the back office's names. */
type Assignments = Record<string, string | null | undefined>;

const SYNCED_KEY = 'kvr_salesman_cached_ringtones';

/**
 * URLs from which the tones on the phone were downloaded. If they cannot be read, all tones are downloaded again.
 */
const readSynced = async (): Promise<Assignments> => (await readStoredValue(SYNCED_KEY)) ?? {};

async function fetchAssignments(): Promise<Assignments | undefined> {
  const read = (response: Response): Promise<ApiEnvelope<{ assignments?: Assignments }>> => response.json();
  const reply = await requestWithoutNetStatus(
    `${JSON_API_URL}/ringtones`,
    { headers: { 'Cache-Control': 'no-cache' } },
    read,
  );
  return reply.success ? reply.data?.assignments : undefined;
}

/** Downloads a tone and returns whether it is on the phone now. */
async function fetchTone(kind: ToneKind, address: string): Promise<boolean> {
  try {
    const status = await files.download(address, fileOf(kind));
    if (status === 200) return true;
    console.warn(`[Salesman Ringtones] The ${kind} tone cannot be downloaded (HTTP ${status}).`);
    await files.remove(fileOf(kind));
  } catch (error) {
    console.warn(`[Salesman Ringtones] Download failed for ${kind}:`, error);
  }
  return false;
}

async function syncTones(): Promise<void> {
  const assigned = await fetchAssignments();
  if (!assigned) return;
  await files.makeFolder(FOLDER);
  const before = await readSynced();
  const now = { ...assigned };
  for (const [key, kind] of Object.entries(KINDS)) {
    const address = assigned[key];
    if (!address) await files.remove(fileOf(kind));
    else if (address !== before[key] || !(await files.address(fileOf(kind)))) {
      // Keep the old URL on record, so that the next sync tries the new one again.
      if (!(await fetchTone(kind, address))) now[key] = before[key];
    }
  }
  await keyValue.set(SYNCED_KEY, JSON.stringify(now));
}

/** The ringtones that the back office has chosen for the phones. */
export const remoteRingtones = {
  /** URI of a tone on this phone, if there is one. */
  getLocalToneUri: (kind: ToneKind): Promise<string | null> => files.address(fileOf(kind)).catch(() => null),

  /** Fetches what is new and deletes what is no longer wanted. */
  sync: singleFlight(async () => {
    try {
      await syncTones();
    } catch (error) {
      if (!isNetworkError(error)) console.warn('[Salesman Ringtones] Sync failed:', error);
    }
  }),
};
