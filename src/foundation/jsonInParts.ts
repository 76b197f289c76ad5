import { each } from './inParts';

/** Shorter lists are written in one go. */
const LONG = 100;

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/** The text that JSON.stringify makes of plain data, to be done in parts: some thousand records take a phone long. */
export function* jsonInParts(value: unknown): Generator<void, string | undefined> {
  if (Array.isArray(value) && value.length >= LONG) {
    const records = yield* each(value, (one) => JSON.stringify(one) ?? 'null');
    return `[${records.join(',')}]`;
  }
  if (!isRecord(value)) return JSON.stringify(value);
  const fields: string[] = [];
  for (const [name, field] of Object.entries(value)) {
    const text = yield* jsonInParts(field);
    if (text !== undefined) fields.push(`${JSON.stringify(name)}:${text}`);
  }
  return `{${fields.join(',')}}`;
}
