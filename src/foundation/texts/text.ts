/** Reads what the back office may send for a text; nothing, null, 0 and false give the fallback. */
export const textOf = (value: unknown, fallback = ''): string => (value ? String(value) : fallback);

/** The same for several fields of a row. */
export const textsOf = <Name extends string>(
  row: Record<string, unknown>,
  ...names: Name[]
): Record<Name, string> =>
  Object.fromEntries(names.map((name) => [name, textOf(row[name])])) as Record<Name, string>;

/** A name as it is compared with others, however it was typed. */
export const plain = (text: string): string => text.trim().toLowerCase();

/** What there is to say of something, in one line with dots between; what is empty or missing is left out. */
export const dotted = (...facts: (string | 0 | false | null | undefined)[]): string =>
  facts.filter(Boolean).join(' · ');
