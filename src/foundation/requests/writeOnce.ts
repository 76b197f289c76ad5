import { notedList } from '../notedList';
import { digestOf, newReference } from '../reference';
import { ownerOfWork } from '../session/session';
import { type FormFields, jsonRequest, payloadOf, salesPost } from './transport';

/** As long as this, the same write counts as another try of the one that nobody answered. */
export const RETRY_MINUTES = 10;
const RETRY_MS = RETRY_MINUTES * 60_000;

/** A write that is on its way, or that has failed. */
type Try = {
  /** Digest of who sends what to where, which is nobody else's business. */
  entry: string;
  client_ref: string;
  /** When it was last heard of. */
  at: number;
  /** What it changes; empty for what is new. */
  record: string;
};

const tries = notedList<Try>('@kvr_unanswered_writes', (one) => typeof one?.client_ref === 'string');

/** A clock that was put back makes no try last for days. */
const isRecent = ({ at }: Try): boolean => Math.abs(Date.now() - at) < RETRY_MS;

const recordOf = (to: string, { id }: { id?: unknown }): string => (id ? `${to} ${String(id)}` : '');

/** Colleagues share a phone, and may well spend the same amount. */
const entryOf = async (to: string, entered: object): Promise<string> =>
  digestOf([await ownerOfWork(), to, entered]);

const tryOf = (entry: string): Try | undefined =>
  tries.now().find((one) => one.entry === entry && isRecent(one));

/** Whether a write that is sent now goes as another try of an earlier one, and counts only once with it. */
export async function isAnotherTry(to: string, entered: object): Promise<boolean> {
  const entry = await entryOf(to, entered);
  await tries.load();
  return !!tryOf(entry);
}

/**
 * Sends a write that must not be booked twice when somebody enters it again after a silence, be it because the
 * app was closed meanwhile: all tries go under one reference. It is known by its path or action, by who sends
 * it and by what they entered.
 */
export async function sendOnce<T>(
  to: string,
  entered: object,
  send: (client_ref: string) => Promise<T>,
  prefix = 'once',
): Promise<T> {
  const entry = await entryOf(to, entered);
  const record = recordOf(to, entered);
  await tries.load();
  const client_ref = tryOf(entry)?.client_ref ?? newReference(prefix);
  const isThis = (one: Try): boolean => one.client_ref === client_ref;
  const begun: Try = { entry, client_ref, at: Date.now(), record };
  tries.alter((list) => [...list.filter((one) => one.entry !== entry && isRecent(one)), begun]);
  try {
    const answer = await send(client_ref);
    // The same entry is a new one from now on. Whoever changes a record back does not repeat an earlier try either.
    tries.alter((list) => list.filter((one) => !isThis(one) && (!record || one.record !== record)));
    return answer;
  } catch (error) {
    const at = Date.now();
    // Another try may have been booked while nobody answered this one.
    tries.alter((list) => list.map((one) => (isThis(one) ? { ...one, at } : one)));
    throw error;
  }
}

/** The same for a plain JSON post; answers its payload. `entered` leaves out what changes by itself. */
export const writeOnce = <T = Record<string, unknown> | null>(
  route: string,
  body: object,
  entered: object = body,
): Promise<T> =>
  sendOnce(route, entered, async (client_ref) =>
    payloadOf(await jsonRequest<T>(route, { method: 'POST', body: { ...body, client_ref } })),
  );

/** The same for a form action. */
export const postOnce = <T = unknown>(action: string, fields: FormFields): Promise<T> =>
  sendOnce(action, fields, (client_ref) => salesPost<T>(action, { ...fields, client_ref }));
