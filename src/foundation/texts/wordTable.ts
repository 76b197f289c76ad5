/**
 * A table in which words from outside are looked up: `table[word]`. A plain object would find a
 * `constructor` and a `toString` as well, and anybody may send these.
 */
export const wordTable = <Rows extends object>(rows: Rows): Readonly<Rows> =>
  Object.assign(Object.create(null) as Rows, rows);
