import type { SlicedWork } from '../turns/runInSlices';

/** Records that are stringified at once. Shorter lists are not split. */
const RECORDS_PER_SLICE = 50;

const isPlainObject = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/**
 * `JSON.stringify` as interruptible work, because a phone needs long for some thousand records. Returns the text in
 * pieces, as joining them takes long too.
 */
export function* stringifyInSlices(value: unknown): SlicedWork<string[]> {
  if (Array.isArray(value) && value.length > RECORDS_PER_SLICE) {
    const pieces = ['['];
    for (let at = 0; at < value.length; at += RECORDS_PER_SLICE) {
      const records = JSON.stringify(value.slice(at, at + RECORDS_PER_SLICE)).slice(1, -1);
      pieces.push(at ? `,${records}` : records);
      yield 'long';
    }
    pieces.push(']');
    return pieces;
  }
  if (!isPlainObject(value)) return [JSON.stringify(value)];
  const pieces = ['{'];
  for (const [name, field] of Object.entries(value)) {
    if (field === undefined) continue;
    pieces.push(
      `${pieces.length > 1 ? ',' : ''}${JSON.stringify(name)}:`,
      ...(yield* stringifyInSlices(field)),
    );
  }
  pieces.push('}');
  return pieces;
}

/** Characters that are parsed at once. */
const SLICE_LENGTH = 32_000;
/** How many possible ends of a record are tried, as the same characters can also occur inside one. */
const MAX_TRIES = 8;

/**
 * The part of a text that is not parsed yet. The text comes in pieces, of which only the next few thousand
 * characters are joined, because joining some megabytes blocks a browser.
 */
class UnreadText {
  text = '';
  private readonly pieces: readonly string[];
  private pieceIndex = 0;
  private offset = 0;

  constructor(pieces: readonly string[]) {
    this.pieces = pieces;
    this.fill(2 * SLICE_LENGTH);
  }

  /** Extends `text` to this length, as far as there is more. Returns whether it has grown. */
  fill(length: number): boolean {
    const before = this.text.length;
    for (let piece = this.pieces[this.pieceIndex]; piece !== undefined && this.text.length < length;) {
      this.text += piece.slice(this.offset, this.offset + SLICE_LENGTH);
      this.offset += SLICE_LENGTH;
      if (this.offset < piece.length) continue;
      piece = this.pieces[++this.pieceIndex];
      this.offset = 0;
    }
    return this.text.length > before;
  }

  take(length: number): string {
    const taken = this.text.slice(0, length);
    this.text = this.text.slice(length);
    this.fill(2 * SLICE_LENGTH);
    return taken;
  }
}

type ParsedSlice = { records: unknown[]; length: number };

/** Parses the records up to the first of these positions that is really the end of a record. */
function parseRecords(text: string, positions: Iterable<number>): ParsedSlice | undefined {
  for (const position of positions) {
    try {
      // If the position is not the end of a record, this is no valid JSON and throws.
      return { records: JSON.parse(`[${text.slice(0, position + 1)}]`) as unknown[], length: position + 1 };
    } catch {
      // The position was inside a record. Try the next one.
    }
  }
  return undefined;
}

function* positionsAfter(pattern: string, text: string, from: number): Generator<number> {
  for (let tries = 0, at = text.indexOf(pattern, from); tries < MAX_TRIES && at >= 0; tries++) {
    yield at;
    at = text.indexOf(pattern, at + 1);
  }
}

function* positionsBefore(pattern: string, text: string, from: number): Generator<number> {
  for (let tries = 0, at = text.lastIndexOf(pattern, from); tries < MAX_TRIES && at >= 0; tries++) {
    yield at;
    at = text.lastIndexOf(pattern, at - 1);
  }
}

/** Parses the list of records at the start of the text. Undefined if its end cannot be found with few tries. */
function* parseNextList(unread: UnreadText): SlicedWork<unknown[] | undefined> {
  const opening = unread.text.slice(1, unread.text.indexOf(':') + 1);
  const next = `},${opening}`;
  const parseSlice = ({ text }: UnreadText): ParsedSlice | undefined =>
    parseRecords(text, positionsAfter('}]', text, 0)) ??
    parseRecords(text, positionsAfter(next, text, SLICE_LENGTH)) ??
    parseRecords(text, positionsBefore(next, text, SLICE_LENGTH));
  const records: unknown[] = [];
  unread.take(1);
  for (;;) {
    let slice = parseSlice(unread);
    // The record may be longer than the joined text.
    while (!slice && unread.fill(2 * unread.text.length)) slice = parseSlice(unread);
    if (!slice) return undefined;
    for (const record of slice.records) records.push(record);
    unread.take(slice.length);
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
  while (unread.text.length > SLICE_LENGTH) {
    const start = unread.text.indexOf('[{"');
    // The next list may begin at the very end of the joined text, so take only a part of it.
    rest += unread.take(start < 0 ? SLICE_LENGTH : start);
    if (start >= 0) {
      const list = yield* parseNextList(unread);
      if (!list) return JSON.parse(pieces.join(''));
      const name = placeholder + parsedLists.size;
      parsedLists.set(name, list);
      rest += `"${name}"`;
    }
    yield 'long';
  }
  if (!parsedLists.size) return JSON.parse(pieces.join(''));
  try {
    return JSON.parse(rest + unread.text, (_name, value: unknown) => parsedLists.get(value) ?? value);
  } catch {
    // What looked like a list was part of a string. Parse the whole text at once.
    return JSON.parse(pieces.join(''));
  }
}
