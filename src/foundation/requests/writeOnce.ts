import { notedList } from '../storage/notedList';
import { digestOf, newReference } from '../texts/reference';
import { ownerOfWork } from '../session/session';
import { DAY_MS, isRecent } from '../texts/time';
import { isRefusal, isSignedOutRefusal } from './failures';
import { type FormFields, jsonRequest, payloadOf, salesPost } from './transport';
import { clock } from '../../platform/clock';

/** As long as this, the same write counts as another try of the one that nobody answered. */
export const RETRY_MINUTES = 10;
const RETRY_MS = RETRY_MINUTES * 60_000;

/** As long as this, somebody who books something else is told of what nobody has answered to. */
const DOUBT_MS = 3_600_000;

/** A write that is on its way, or that has failed. */
type Try = {
  /** Digest of who sends what to where, which is nobody else's business. */
  entry: string;
  client_ref: string;
  /** When it was last heard of: by the shop's time as it was known then, and by the phone's clock. */
  at: number;
  onPhone: number;
  /** What it changes; empty for what is new. */
  record: string;
  /** Who writes to where, digested as well, as long as it may stand there and nobody was told. */
  book?: string;
  /** What people call it. */
  called?: string;
  /** It counts as tried for as long as its form is kept. */
  lasts?: boolean;
};

const tries = notedList<Try>('@kvr_unanswered_writes', (one) => typeof one?.client_ref === 'string');

/** By either clock: an answer may have corrected the time since, or somebody has set the phone. */
function isFresh({ at, onPhone, lasts }: Try, briefly: number): boolean {
  const ms = lasts ? DAY_MS : briefly;
  return isRecent(at, ms) || Math.abs(now().onPhone - onPhone) < ms;
}
const now = (): Pick<Try, 'at' | 'onPhone'> => ({
  at: clock.now(),
  onPhone: clock.onPhone(clock.now()).getTime(),
});

const recordOf = (to: string, { id }: { id?: unknown }): string => (id ? `${to} ${String(id)}` : '');

/** Colleagues share a phone, and may well spend the same amount. */
const entryOf = async (to: string, entered?: object): Promise<string> =>
  digestOf([await ownerOfWork(), to, entered]);

const tryOf = (entry: string): Try | undefined =>
  tries.now().find((one) => one.entry === entry && isFresh(one, RETRY_MS));

/** Whether a write that is sent now goes as another try of an earlier one, and counts only once with it. */
export async function isAnotherTry(to: string, entered: object): Promise<boolean> {
  const entry = await entryOf(to, entered);
  await tries.load();
  return !!tryOf(entry);
}

/** Those on their way: nobody has failed to answer them yet. */
const underWay = new Set<string>();

/**
 * Whoever had no answer may have changed what he entered, and both would be booked. Only the books can tell whether the
 * first one was: the same amount may stand there for something else. So he is told, once.
 */
async function tellOpen(book: string, isKnown = false): Promise<void> {
  const open = tries
    .now()
    .filter((one) => one.book === book && !underWay.has(one.client_ref) && isFresh(one, DOUBT_MS));
  if (!open.length) return;
  // The same may still be entered again, and then counts with its first try.
  await tries.alter((list) => list.map((one) => (open.includes(one) ? { ...one, book: undefined } : one)));
  if (isKnown) return;
  const which = open.map(({ called }) => called).join(', ');
  throw new Error(
    `Nobody answered to the last one (${which}): it may be booked already. Look at the list first, or press again to book this one as well.`,
  );
}

type Options = {
  /** What its reference begins with. */
  prefix?: string;
  /**
   * What people call it, where another one must not be booked beside it by mistake: what is entered after a silence
   * then goes only once somebody was told that the first one may be booked.
   */
  called?: string;
  /**
   * For a difference to what the books said when it was entered, which nobody enters anew: the form that has had no answer
   * is sent again however late.
   */
  lasts?: boolean;
  /** He knows what else may be booked, and wants this one as well. */
  isSure?: boolean;
};

/**
 * Sends a write that must not be booked twice when somebody enters it again after a silence, be it because the
 * app was closed meanwhile: all tries go under one reference. It is known by its path or action, by who sends
 * it and by what they entered. What is entered differently by then is another write. The reference is on the phone
 * before the request leaves it.
 */
export async function sendOnce<T>(
  to: string,
  entered: object,
  send: (client_ref: string) => Promise<T>,
  { prefix = 'once', called, lasts, isSure }: Options = {},
): Promise<T> {
  const entry = await entryOf(to, entered);
  const record = recordOf(to, entered);
  const book = called && (await entryOf(to));
  await tries.load();
  if (book && !tryOf(entry)) await tellOpen(book, isSure);
  const client_ref = tryOf(entry)?.client_ref ?? newReference(prefix);
  const isThis = (one: Try): boolean => one.client_ref === client_ref;
  const begun: Try = { entry, client_ref, ...now(), record, lasts, ...(book && { book, called }) };
  underWay.add(client_ref);
  await tries.alter((list) => [
    ...list.filter((one) => one.entry !== entry && isFresh(one, DOUBT_MS)),
    begun,
  ]);
  try {
    const answer = await send(client_ref);
    // The same entry is a new one from now on. Whoever changes a record back does not repeat an earlier try either.
    void tries.alter((list) => list.filter((one) => !isThis(one) && (!record || one.record !== record)));
    return answer;
  } catch (error) {
    const heard = {
      ...now(),
      // What was refused is booked nowhere.
      ...(isRefusal(error) && !isSignedOutRefusal(error) && { book: undefined }),
    };
    // Another try may have been booked while nobody answered this one.
    void tries.alter((list) => list.map((one) => (isThis(one) ? { ...one, ...heard } : one)));
    throw error;
  } finally {
    underWay.delete(client_ref);
  }
}

/** What a write is known by. */
export type Known = Options & {
  /** Leaves out what changes by itself; all that is sent unless given. */
  entered?: object;
};

/** A JSON post that is booked once, however often it is tried; answers its payload. */
export const writeOnce = <T = Record<string, unknown> | null>(
  route: string,
  body: object,
  { entered = body, ...options }: Known = {},
): Promise<T> =>
  sendOnce(
    route,
    entered,
    async (client_ref) =>
      payloadOf(await jsonRequest<T>(route, { method: 'POST', body: { ...body, client_ref } })),
    options,
  );

/** A form action that is booked once, however often it is tried. */
export const postOnce = <T = unknown>(action: string, fields: FormFields, called?: string): Promise<T> =>
  sendOnce(action, fields, (client_ref) => salesPost<T>(action, { ...fields, client_ref }), { called });
