import type { Work } from './inParts';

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

type Part = { records: unknown[]; end: number };

/** The records between `start` and one of the next places where `ending` stands. */
function recordsUntil(text: string, start: number, ending: string, from: number): Part | undefined {
  let end = from;
  for (let tries = 0; tries < TRIES; tries++) {
    end = text.indexOf(ending, end) + 1;
    if (!end) return undefined;
    try {
      // Only whole records can be read as a list: a wrong end shows by itself.
      return { records: JSON.parse(`[${text.slice(start, end)}]`) as unknown[], end };
    } catch {
      // It was inside a record.
    }
  }
  return undefined;
}

/** The list of records that begins at `start`, and where it ends; undefined when that cannot be told cheaply. */
function* listAt(text: string, start: number): Work<Part | undefined> {
  const opening = text.slice(start + 1, text.indexOf(':', start) + 1);
  const records: unknown[] = [];
  for (let at = start + 1; ;) {
    const part = recordsUntil(text, at, `},${opening}`, at + PART) ?? recordsUntil(text, at, '}]', at);
    if (!part) return undefined;
    for (const record of part.records) records.push(record);
    if (text[part.end] === ']') return { records, end: part.end + 1 };
    at = part.end + 1;
    yield 'long';
  }
}

/**
 * What JSON.parse makes of a text, to be done in parts. Long lists of records are read piece by piece, then
 * what stands around them.
 */
export function* parseLong(text: string): Work<unknown> {
  const mark = `list ${Math.random()} `;
  const lists = new Map<unknown, unknown[]>();
  let around = '';
  let at = 0;
  while (text.length - at > PART) {
    const start = text.indexOf('[{"', at);
    // A text that came in pieces is put together here.
    yield 'long';
    const list = start < 0 ? undefined : yield* listAt(text, start);
    if (!list) break;
    const name = mark + lists.size;
    lists.set(name, list.records);
    around += `${text.slice(at, start)}"${name}"`;
    at = list.end;
    yield 'long';
  }
  if (!lists.size) return JSON.parse(text);
  try {
    return JSON.parse(around + text.slice(at), (_name, value: unknown) => lists.get(value) ?? value);
  } catch {
    // What looked like a list was the end of some text.
    return JSON.parse(text);
  }
}
