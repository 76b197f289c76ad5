/**
 * An object to look up texts that come from outside, as in `table[word]`. It has no prototype, because a
 * plain object would also find "constructor" and "toString".
 */
export const lookupTable = <Rows extends object>(rows: Rows): Readonly<Rows> =>
  Object.assign(Object.create(null) as Rows, rows);
