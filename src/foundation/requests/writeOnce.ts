import { notedList } from '../storage/notedList';
import { digestOf, newReference } from '../texts/reference';
import { ownerOfWork } from '../session/session';
import { isRecent, readServerTime } from '../texts/time';
import { isRefusal, isSignedOutRefusal, NoAnswerError } from './failures';
import { type FormFields, jsonRequest, payloadOf, salesPost } from './transport';
import { clock } from '../../platform/clock';

/** As long as this, the same write counts as another try of the one that nobody answered. */
export const RETRY_MINUTES = 10;
const RETRY_MS = RETRY_MINUTES * 60_000;

/** As long as this, what nobody answered for is looked up before something else goes into the same book. */
const DOUBT_MS = 3_600_000;
/** The phone's clock and the back office's are that much apart at most. */
const CLOCKS_MS = 2 * 60_000;

/** A write that is on its way, or that has failed. */
type Try = {
  /** Digest of who sends what to where, which is nobody else's business. */
  entry: string;
  client_ref: string;
  /** When it was last heard of. */
  at: number;
  /** What it changes; empty for what is new. */
  record: string;
  /** Who writes to where, digested as well, for what can be looked up. */
  book?: string;
  /** Digest of what it is known by in the list. */
  mark?: string;
  /** When it was first sent. */
  since?: number;
};

/** Something that was booked, as a list shows it. */
export type Booked = {
  mark: unknown;
  /** When, as the back office writes it. */
  at?: string;
  /** What people know it by. */
  words: string;
};

/** How to see whether a write was booked that nobody answered for. */
export type Proof = {
  /** What it is known by in the list. */
  mark: unknown;
  /** The newest of the list, as the back office has it now. */
  read: () => Promise<Booked[]>;
};

const tries = notedList<Try>('@kvr_unanswered_writes', (one) => typeof one?.client_ref === 'string');

const recordOf = (to: string, { id }: { id?: unknown }): string => (id ? `${to} ${String(id)}` : '');

/** Colleagues share a phone, and may well spend the same amount. */
const entryOf = async (to: string, entered?: object): Promise<string> =>
  digestOf([await ownerOfWork(), to, entered]);

const tryOf = (entry: string): Try | undefined =>
  tries.now().find((one) => one.entry === entry && isRecent(one.at, RETRY_MS));

/** Whether a write that is sent now goes as another try of an earlier one, and counts only once with it. */
export async function isAnotherTry(to: string, entered: object): Promise<boolean> {
  const entry = await entryOf(to, entered);
  await tries.load();
  return !!tryOf(entry);
}

/** Whether a list shows that a try was booked. */
const shows = ({ mark, at }: Booked, { mark: known, since = 0 }: Try): boolean =>
  known === digestOf(mark) && (readServerTime(at)?.getTime() ?? clock.now()) > since - CLOCKS_MS;

/**
 * Looks how earlier writes ended before another one goes into their book: whoever had no answer may have changed what
 * he entered, and both would be booked. It throws what there is to say of them, once.
 */
async function lookBack(book: string, read: Proof['read']): Promise<void> {
  const open = tries.now().filter((one) => one.book === book && isRecent(one.at, DOUBT_MS));
  if (!open.length) return;
  const rows = await read().catch((error: unknown) => {
    // Neither would the write be answered.
    if (error instanceof NoAnswerError) throw error;
    return null;
  });
  const booked = (rows ?? []).filter((row) => open.some((one) => shows(row, one)));
  tries.alter((list) =>
    list
      .filter((one) => one.book !== book || !booked.some((row) => shows(row, one)))
      // The same may still be entered again, and then counts with its first try.
      .map((one) => (one.book === book ? { ...one, book: undefined } : one)),
  );
  if (rows && !booked.length) return;
  const found = rows
    ? `The last one was booked, although nobody answered: ${booked.map(({ words }) => words).join(', ')}.`
    : 'Nobody answered to the last one, and the list cannot be read now: it may be booked already.';
  throw new Error(`${found} Press again to book this one as well.`);
}

type Options = {
  /** What its reference begins with. */
  prefix?: string;
  proof?: Proof;
};

/**
 * Sends a write that must not be booked twice when somebody enters it again after a silence, be it because the
 * app was closed meanwhile: all tries go under one reference. It is known by its path or action, by who sends
 * it and by what they entered. What is entered differently by then is another write: with a proof, it goes only
 * once it is known how the first one ended.
 */
export async function sendOnce<T>(
  to: string,
  entered: object,
  send: (client_ref: string) => Promise<T>,
  { prefix = 'once', proof }: Options = {},
): Promise<T> {
  const entry = await entryOf(to, entered);
  const record = recordOf(to, entered);
  const book = proof && (await entryOf(to));
  await tries.load();
  if (book && !tryOf(entry)) await lookBack(book, proof.read);
  const earlier = tryOf(entry);
  const client_ref = earlier?.client_ref ?? newReference(prefix);
  const isThis = (one: Try): boolean => one.client_ref === client_ref;
  const now = clock.now();
  const doubt = book && { book, mark: digestOf(proof.mark), since: earlier?.since ?? now };
  const begun: Try = { entry, client_ref, at: now, record, ...doubt };
  tries.alter((list) => [...list.filter((one) => one.entry !== entry && isRecent(one.at, DOUBT_MS)), begun]);
  try {
    const answer = await send(client_ref);
    // The same entry is a new one from now on. Whoever changes a record back does not repeat an earlier try either.
    tries.alter((list) => list.filter((one) => !isThis(one) && (!record || one.record !== record)));
    return answer;
  } catch (error) {
    const heard = {
      at: clock.now(),
      // What was refused is booked nowhere.
      ...(isRefusal(error) && !isSignedOutRefusal(error) && { book: undefined }),
    };
    // Another try may have been booked while nobody answered this one.
    tries.alter((list) => list.map((one) => (isThis(one) ? { ...one, ...heard } : one)));
    throw error;
  }
}

/** What a write is known by. */
export type Known = {
  /** Leaves out what changes by itself; all that is sent unless given. */
  entered?: object;
  proof?: Proof;
};

/** The same for a plain JSON post; answers its payload. */
export const writeOnce = <T = Record<string, unknown> | null>(
  route: string,
  body: object,
  { entered = body, proof }: Known = {},
): Promise<T> =>
  sendOnce(
    route,
    entered,
    async (client_ref) =>
      payloadOf(await jsonRequest<T>(route, { method: 'POST', body: { ...body, client_ref } })),
    { proof },
  );

/** The same for a form action. */
export const postOnce = <T = unknown>(action: string, fields: FormFields, proof?: Proof): Promise<T> =>
  sendOnce(action, fields, (client_ref) => salesPost<T>(action, { ...fields, client_ref }), { proof });
