import type { Work } from '../turns/inParts';

/** Records written in one go; shorter lists are written as they are. */
const RECORDS = 50;

const isPlainObject = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/**
 * The text that JSON.stringify makes of plain data, in pieces and to be done in parts: some thousand records take a
 * phone long, and so does their text in one piece.
 */
export function* longJson(value: unknown): Work<string[]> {
  if (Array.isArray(value) && value.length > RECORDS) {
    const pieces = ['['];
    for (let at = 0; at < value.length; at += RECORDS) {
      const records = JSON.stringify(value.slice(at, at + RECORDS)).slice(1, -1);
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
    pieces.push(`${pieces.length > 1 ? ',' : ''}${JSON.stringify(name)}:`, ...(yield* longJson(field)));
  }
  pieces.push('}');
  return pieces;
}

/** Read in one go. */
const PART = 32_000;
/** What looks like the end of a record or list may stand inside one. */
const TRIES = 8;

/**
 * What is still to be read of a text that came in pieces. Only the next of it is ever put together: a browser
 * stops for some megabytes.
 */
class Unread {
  text = '';
  private readonly pieces: readonly string[];
  private piece = 0;
  private at = 0;

  constructor(pieces: readonly string[]) {
    this.pieces = pieces;
    this.fill(2 * PART);
  }

  /** Has so much at hand, if there is as much; answers whether more came. */
  fill(length: number): boolean {
    const before = this.text.length;
    for (let piece = this.pieces[this.piece]; piece !== undefined && this.text.length < length;) {
      this.text += piece.slice(this.at, this.at + PART);
      this.at += PART;
      if (this.at < piece.length) continue;
      piece = this.pieces[++this.piece];
      this.at = 0;
    }
    return this.text.length > before;
  }

  take(length: number): string {
    const taken = this.text.slice(0, length);
    this.text = this.text.slice(length);
    this.fill(2 * PART);
    return taken;
  }
}

type Part = { records: unknown[]; length: number };

/** The records up to the first of some places that is the end of one. */
function recordsUntil(text: string, places: Iterable<number>): Part | undefined {
  for (const place of places) {
    try {
      // Only whole records can be read as a list: a wrong end shows by itself.
      return { records: JSON.parse(`[${text.slice(0, place + 1)}]`) as unknown[], length: place + 1 };
    } catch {
      // It was inside a record.
    }
  }
  return undefined;
}

function* placesOf(sign: string, text: string, from: number): Generator<number> {
  for (let tries = 0, at = text.indexOf(sign, from); tries < TRIES && at >= 0; tries++) {
    yield at;
    at = text.indexOf(sign, at + 1);
  }
}

function* placesBefore(sign: string, text: string, from: number): Generator<number> {
  for (let tries = 0, at = text.lastIndexOf(sign, from); tries < TRIES && at >= 0; tries++) {
    yield at;
    at = text.lastIndexOf(sign, at - 1);
  }
}

/** Reads the list of records that comes next; undefined when its end cannot be told cheaply. */
function* nextList(unread: Unread): Work<unknown[] | undefined> {
  const opening = unread.text.slice(1, unread.text.indexOf(':') + 1);
  const next = `},${opening}`;
  const nextPart = ({ text }: Unread): Part | undefined =>
    recordsUntil(text, placesOf('}]', text, 0)) ??
    recordsUntil(text, placesOf(next, text, PART)) ??
    recordsUntil(text, placesBefore(next, text, PART));
  const records: unknown[] = [];
  unread.take(1);
  for (;;) {
    let part = nextPart(unread);
    // A record may be longer than what is at hand.
    while (!part && unread.fill(2 * unread.text.length)) part = nextPart(unread);
    if (!part) return undefined;
    for (const record of part.records) records.push(record);
    unread.take(part.length);
    if (unread.take(1) === ']') return records;
    yield 'long';
  }
}

/**
 * What JSON.parse makes of a text, to be done in parts. Long lists of records are read piece by piece, then
 * what stands around them. The text may itself come in pieces.
 */
export function* parseLong(pieces: readonly string[]): Work<unknown> {
  const mark = `list ${Math.random()} `;
  const lists = new Map<unknown, unknown[]>();
  const unread = new Unread(pieces);
  let around = '';
  while (unread.text.length > PART) {
    const start = unread.text.indexOf('[{"');
    // The beginning of a list may be cut.
    around += unread.take(start < 0 ? PART : start);
    if (start >= 0) {
      const list = yield* nextList(unread);
      if (!list) return JSON.parse(pieces.join(''));
      const name = mark + lists.size;
      lists.set(name, list);
      around += `"${name}"`;
    }
    yield 'long';
  }
  if (!lists.size) return JSON.parse(pieces.join(''));
  try {
    return JSON.parse(around + unread.text, (_name, value: unknown) => lists.get(value) ?? value);
  } catch {
    // What looked like a list was the end of some text.
    return JSON.parse(pieces.join(''));
  }
}
