import { clock } from '../../platform/clock';
import { askAndWait } from '../alerts/alertStore';
import { changeDraftsOfAllUsers, flushDrafts, getStoredDraft, saveDraft } from '../storage/drafts';
import { reuseUnchanged } from '../data/reuseUnchanged';
import { netStatus } from '../requests/netStatus';
import { roundTo } from '../texts/numbers';
import { nonBreakingQuantityText, type Quantity } from '../texts/quantity';
import { createUniqueId } from '../texts/uniqueId';
import { withSoftTimeout } from '../turns/withSoftTimeout';
import { confirmUnusualAmounts, type TypedAmount } from './confirmUnusualAmounts';

/**
 * How often the stock is read again while somebody counts. A count is compared with the stock at the time of typing, and
 * goods may be sold between opening the form and typing.
 */
export const STOCK_REFRESH_MS = 15_000;

/** The stock according to the books, and when it was asked for; 0 if that is not known. */
export type StockRead = { books: number; readAt: number };

/**
 * A stock count as typed by the user. Its reference is the idempotency key, so that a retry is not booked twice, also
 * after a restart.
 */
export type TypedCount = StockRead & {
  text: string;
  /** The stock that was read last, once it was read again after the typing. */
  latest?: number;
  /** When it was typed; 0 if it was not. */
  at: number;
  reference: string;
};

export const NOT_COUNTED: TypedCount = { text: '', books: 0, readAt: 0, at: 0, reference: '' };

/**
 * Initial value of a field that shows the stock according to the books. If the user leaves it unchanged, nothing
 * was counted.
 */
export const uncountedStock = (text: string, books: number): TypedCount => ({ ...NOT_COUNTED, text, books });

export const newTypedCount = (text: string, books: number, readAt = clock.now()): TypedCount => ({
  text,
  books,
  readAt,
  at: clock.now(),
  reference: createUniqueId('stock'),
});

/**
 * How far a read of the stock is from a count. Later reads have to be closer than earlier ones, because `isInBooksSince`
 * finds goods that were sold between the read and the count, but not those that were sold after the count.
 */
function timeBetween(countedAt: number, readAt: number): number {
  // The next read replaces stock of unknown age, unless there was no connection for a while. Then much may be sold since.
  if (!readAt) return 4 * STOCK_REFRESH_MS;
  return readAt < countedAt ? countedAt - readAt : readAt - countedAt + STOCK_REFRESH_MS;
}

/**
 * Compares a count with the stock that was just read, unless an earlier read was closer to the time of typing. The stock on
 * the page may be old, for example when the phone comes out of a pocket.
 */
export function compareWithRead(typed: TypedCount, books: number | undefined, readAt: number): TypedCount {
  if (books === undefined) return typed;
  const isCloser = timeBetween(typed.at, readAt) < timeBetween(typed.at, typed.readAt);
  return { ...typed, ...(isCloser && { books, readAt }), latest: books };
}

/** Typed counts by product grade or other key of the counted goods. */
export type TypedCounts = Record<string, TypedCount>;

const NO_COUNTS: TypedCounts = {};
export const getTypedCounts = (draftKey: string): TypedCounts => getStoredDraft(draftKey) ?? NO_COUNTS;

/** When the stock of each list was last read, by the key of its draft. */
const readTimes = new Map<string, number>();

/** Compares the typed counts of a list with its stock, which was just read. Both have the same keys. */
export function compareTypedCounts(draftKey: string, readAt: number, stock: Map<string, number>): void {
  readTimes.set(draftKey, readAt);
  const counts = getTypedCounts(draftKey);
  const compared = Object.entries(counts).map(([key, typed]) => [
    key,
    compareWithRead(typed, stock.get(key), readAt),
  ]);
  if (compared.length) saveDraft(draftKey, reuseUnchanged(counts, Object.fromEntries(compared)));
}

/** Stores the count that was typed for one line of a list. An empty text removes it. */
export function saveTypedCount(draftKey: string, key: number | string, text: string, books: number): void {
  const { [key]: _before, ...others } = getTypedCounts(draftKey);
  const typed = newTypedCount(text, books, readTimes.get(draftKey) ?? 0);
  const counts = text ? { ...others, [key]: typed } : others;
  saveDraft(draftKey, Object.keys(counts).length ? counts : undefined);
}

/** Removes booked counts from the drafts of all users. Counts that were typed later, or by a colleague, stay. */
export const removeBookedCounts = (draftKey: string, booked: readonly TypedCount[]): void =>
  changeDraftsOfAllUsers<TypedCounts>(draftKey, (counts) => {
    const left = Object.entries(counts).filter(
      ([, typed]) => !booked.some(({ reference }) => reference === typed.reference),
    );
    return left.length ? Object.fromEntries(left) : undefined;
  });

/** A count that is to be booked, with its text parsed as a quantity. */
export type StockCount = { name: string; counted: Quantity; typed: TypedCount };

/**
 * A count as it is sent. `counted_qty` and `counted_at` say what was counted and when. `new_qty` is the current stock
 * that follows from that, and `expected_qty` the current stock in the books, for back offices that cannot work out what
 * was sold since the count.
 */
export type CountBody = {
  new_qty: number;
  expected_qty: number;
  counted_qty?: number;
  counted_at?: string;
};

/** How long to wait for the current stock. After that the count is booked with the stock that was read last. */
const BOOKS_TIMEOUT_MS = 4000;

/**
 * Whether the books have come close to a count since it was typed: less than a fifth of their change is left. Then the
 * goods had come or gone before the count, or an earlier attempt to save it was booked although no answer arrived.
 */
const isInBooksSince = ({ counted: { amount }, typed: { books: then } }: StockCount, now: number): boolean =>
  Math.abs(now - amount) < Math.abs(now - then) / 5;

/**
 * Whether more was counted than the books had, and the books have risen by about as much since. Then a sack may have been
 * counted before it was entered.
 */
const mayBeEnteredSince = (
  { counted: { amount }, typed: { books: then } }: StockCount,
  now: number,
): boolean => amount > then && Math.abs(now - amount) <= (amount - then) / 2;

/** Asks whether goods that were entered after a count are part of it. */
function askAboutEnteredGoods({ name, counted, typed }: StockCount, now: number) {
  const text = (amount: number): string => nonBreakingQuantityText({ ...counted, amount });
  return askAndWait({
    title: 'Already Counted?',
    message: `${name}: you counted ${text(counted.amount)}, and since then ${text(roundTo(now - typed.books, 3))} came into the books. Was this on the shelf when you counted?`,
    answers: { later: 'No, Came Later', counted: 'Yes, Counted' },
  });
}

/**
 * Prepares counts for sending. The current stock is read again, so that what was sold since the count stays sold. Asks
 * about unusual amounts and about goods that were entered since. Returns undefined if the user wants to correct a count.
 */
export async function prepareStockCounts(
  counts: StockCount[],
  readNow: () => Promise<(number | undefined)[]>,
): Promise<CountBody[] | undefined> {
  if (!counts.length) return [];
  const amounts = counts.map(({ name, counted, typed }): TypedAmount => ({
    name,
    typed: counted,
    expected: typed.books,
  }));
  if (!(await confirmUnusualAmounts(amounts, 'Books'))) return undefined;
  const readBooks = async (): Promise<(number | undefined)[] | undefined> =>
    netStatus.isOnline() ? withSoftTimeout(BOOKS_TIMEOUT_MS, readNow()).catch(() => undefined) : undefined;
  const readAt = clock.now();
  const booksBefore = await readBooks();
  const arrivedAt = clock.now();
  const compared = counts.map((count, index) => {
    const typed = compareWithRead(count.typed, booksBefore?.[index], readAt);
    return { ...count, typed, before: typed.latest ?? typed.books };
  });
  const answers = new Map<StockCount, 'later' | 'counted'>();
  for (const count of compared) {
    if (isInBooksSince(count, count.before) || !mayBeEnteredSince(count, count.before)) continue;
    const answer = await askAboutEnteredGoods(count, count.before);
    if (!answer) return undefined;
    answers.set(count, answer);
  }
  // Goods may have been sold while the user was reading the question.
  const books = (answers.size && (await readBooks())) || booksBefore;
  // Store the counts with their references first. If the app is closed before the answer arrives, a retry must not be
  // booked twice.
  await flushDrafts();
  return compared.map((count, index) => {
    const { before } = count;
    const { amount } = count.counted;
    const typed = { amount, books: count.typed.books, at: count.typed.at };
    // A count that the books already contain holds as if counted when they were read; what is missing there was sold.
    const isInBooks = answers.has(count) ? answers.get(count) === 'counted' : isInBooksSince(count, before);
    const seen = isInBooks ? { amount: Math.min(amount, before), books: before, at: arrivedAt } : typed;
    const now = books?.[index] ?? before;
    return {
      new_qty: Math.max(0, roundTo(seen.amount + now - seen.books, 6)),
      expected_qty: now,
      ...(typed.at > 0 && { counted_qty: seen.amount, counted_at: new Date(seen.at).toISOString() }),
    };
  });
}
