import type { SlicedWork } from '../turns/runInSlices';

/** Records that are stringified at once. Shorter lists are not split. */
const RECORDS_PER_SLICE = 50;

const isPlainObject = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/** A record with more fields has ids as their names, and is split like a list. */
const MAX_FIELDS = 200;

function* addInSlices<T>(
  pieces: string[],
  [open, close]: [string, string],
  records: readonly T[],
  join: (slice: T[]) => object,
): SlicedWork<void> {
  pieces.push(open);
  let separator = '';
  for (let at = 0; at < records.length; at += RECORDS_PER_SLICE) {
    const text = JSON.stringify(join(records.slice(at, at + RECORDS_PER_SLICE))).slice(1, -1);
    // Empty if all fields of the slice are undefined.
    if (text) {
      pieces.push(separator + text);
      separator = ',';
    }
    yield 'long';
  }
  pieces.push(close);
}

function* addPieces(pieces: string[], value: unknown): SlicedWork<void> {
  if (Array.isArray(value) && value.length > RECORDS_PER_SLICE) {
    yield* addInSlices(pieces, ['[', ']'], value, (slice) => slice);
    return;
  }
  if (!isPlainObject(value)) {
    pieces.push(JSON.stringify(value));
    return;
  }
  const fields = Object.entries(value);
  if (fields.length > MAX_FIELDS) {
    yield* addInSlices(pieces, ['{', '}'], fields, Object.fromEntries);
    return;
  }
  let before = '{';
  for (const [name, field] of fields) {
    if (field === undefined) continue;
    pieces.push(`${before}${JSON.stringify(name)}:`);
    before = ',';
    yield* addPieces(pieces, field);
  }
  pieces.push(before === '{' ? '{}' : '}');
}

/**
 * `JSON.stringify` as interruptible work, because a phone needs long for some thousand records. Returns the text in
 * pieces, as joining them takes long too.
 */
export function* stringifyInSlices(value: unknown): SlicedWork<string[]> {
  const pieces: string[] = [];
  yield* addPieces(pieces, value);
  return pieces;
}

/** Characters that are parsed at once. */
const SLICE_LENGTH = 32_000;
/** How many possible ends of a record are tried, as the same characters can also occur inside one. */
const MAX_TRIES = 8;
/** Characters of a list that counts as short. There may be thousands of them, so their end is looked for first. */
const SHORT_LIST_LENGTH = 4000;
/** Most short lists have no others inside. */
const SHORT_LIST_TRIES = 2;

/**
 * The part of a text that is not parsed yet. The text comes in pieces, of which only the next few thousand
 * characters are joined, because joining some megabytes blocks a browser.
 */
class UnreadText {
  /** The joined characters. Those before `at` have been read, and are removed only when more are joined. */
  text = '';
  at = 0;
  /** How many characters have been read in all. */
  readLength = 0;
  private readonly pieces: readonly string[];
  private pieceIndex = 0;
  private offset = 0;

  constructor(pieces: readonly string[]) {
    this.pieces = pieces;
    this.fill(4 * SLICE_LENGTH);
  }

  get length(): number {
    return this.text.length - this.at;
  }

  /** Joins this many unread characters, as far as there are more. Returns whether there were. */
  fill(length: number): boolean {
    const before = this.length;
    this.text = this.text.slice(this.at);
    this.at = 0;
    for (let piece = this.pieces[this.pieceIndex]; piece !== undefined && this.text.length < length;) {
      this.text += piece.slice(this.offset, this.offset + SLICE_LENGTH);
      this.offset += SLICE_LENGTH;
      if (this.offset < piece.length) continue;
      piece = this.pieces[++this.pieceIndex];
      this.offset = 0;
    }
    return this.text.length > before;
  }

  /** Joins more only now and then, because each time a phone copies all that is joined. */
  skip(length: number): void {
    this.at += length;
    this.readLength += length;
    if (this.length < 2 * SLICE_LENGTH && this.pieceIndex < this.pieces.length) this.fill(4 * SLICE_LENGTH);
  }

  take(length: number): string {
    const taken = this.text.slice(this.at, this.at + length);
    this.skip(length);
    return taken;
  }
}

type ParsedSlice = { records: unknown[]; length: number };

/** Parses the unread records up to the first of these positions that is really the end of a record. */
function parseRecords({ text, at }: UnreadText, positions: Iterable<number>): ParsedSlice | undefined {
  for (const position of positions) {
    try {
      // If the position is not the end of a record, this is no valid JSON and throws.
      const records = JSON.parse(`[${text.slice(at, position + 1)}]`) as unknown[];
      return { records, length: position + 1 - at };
    } catch {
      // The position was inside a record. Try the next one.
    }
  }
  return undefined;
}

function* positionsAfter(pattern: string, text: string, from: number, tries = MAX_TRIES): Generator<number> {
  for (let at = text.indexOf(pattern, from); tries > 0 && at >= 0; tries--) {
    yield at;
    at = text.indexOf(pattern, at + 1);
  }
}

/** Possible ends of a short list. Does not search the whole text for one, which takes a phone long. */
function* endsOfShortList({ text, at }: UnreadText): Generator<number> {
  const beginning = text.slice(at, at + SHORT_LIST_LENGTH);
  for (const end of positionsAfter('}]', beginning, 0, SHORT_LIST_TRIES)) yield at + end;
}

/**
 * Where records end that are followed by one with the same first two fields, the next one after a slice first. Records
 * inside others often have the same first field, and each try in vain takes as long as a good one.
 */
function* endsOfRecords({ text, at }: UnreadText, next: string, secondField: string): Generator<number> {
  const isEnd = (position: number): boolean =>
    text.startsWith(secondField, text.indexOf(',', position + next.length));
  const sliceEnd = at + SLICE_LENGTH;
  let after = text.indexOf(next, sliceEnd);
  while (after >= 0 && !isEnd(after)) after = text.indexOf(next, after + 1);
  if (after >= 0) yield after;
  let before = text.lastIndexOf(next, sliceEnd);
  for (let tries = 0; tries < MAX_TRIES && before > at; before = text.lastIndexOf(next, before - 1)) {
    if (!isEnd(before)) continue;
    tries++;
    yield before;
  }
}

/** Parses the list of records at the start of the text. Undefined if its end cannot be found with few tries. */
function* parseNextList(unread: UnreadText): SlicedWork<unknown[] | undefined> {
  const textFrom = (start: number): string => unread.text.slice(start, unread.text.indexOf(':', start) + 1);
  const opening = textFrom(unread.at + 1);
  const next = `},${opening}`;
  const secondField = textFrom(unread.text.indexOf(',', unread.at + opening.length));
  const parseSlice = ({ text, at }: UnreadText): ParsedSlice | undefined =>
    parseRecords(unread, endsOfShortList(unread)) ??
    parseRecords(unread, endsOfRecords(unread, next, secondField)) ??
    parseRecords(unread, positionsAfter(next, text, at + SLICE_LENGTH)) ??
    parseRecords(unread, positionsAfter('}]', text, at));
  const records: unknown[] = [];
  unread.skip(1);
  for (;;) {
    let slice = parseSlice(unread);
    // The record may be longer than the joined text.
    while (!slice && unread.fill(2 * unread.length)) slice = parseSlice(unread);
    if (!slice) return undefined;
    for (const record of slice.records) records.push(record);
    unread.skip(slice.length);
    if (unread.take(1) === ']') return records;
    yield 'long';
  }
}

/**
 * `JSON.parse` as interruptible work, for a text in pieces. Long lists of records are parsed slice by slice and
 * replaced by placeholders in the rest of the text, which is then parsed as a whole.
 */
export function* parseInSlices(pieces: readonly string[]): SlicedWork<unknown> {
  const placeholder = `list ${Math.random()} `;
  const parsedLists = new Map<unknown, unknown[]>();
  const unread = new UnreadText(pieces);
  let rest = '';
  let clockCheckAt = 0;
  while (unread.length > SLICE_LENGTH) {
    const start = unread.text.indexOf('[{"', unread.at);
    // The next list may begin at the very end of the joined text, so take only a part of it.
    rest += unread.take(start < 0 ? SLICE_LENGTH : start - unread.at);
    if (start >= 0) {
      const list = yield* parseNextList(unread);
      if (!list) return JSON.parse(pieces.join(''));
      const name = placeholder + parsedLists.size;
      parsedLists.set(name, list);
      rest += `"${name}"`;
    }
    // Checking the clock takes longer than parsing a short list.
    if (unread.readLength < clockCheckAt) continue;
    clockCheckAt = unread.readLength + SHORT_LIST_LENGTH;
    yield 'long';
  }
  if (!parsedLists.size) return JSON.parse(pieces.join(''));
  try {
    const left = unread.take(unread.length);
    return JSON.parse(rest + left, (_name, value: unknown) => parsedLists.get(value) ?? value);
  } catch {
    // What looked like a list was part of a string. Parse the whole text at once.
    return JSON.parse(pieces.join(''));
  }
}
