/** Splits a table that is written as text, with "|" between its columns, into rows of columns. */
export const parseTable = (list: string): string[][] =>
  list
    .trim()
    .split('\n')
    .map((line) => line.split('|').map((column) => column.trim()));
