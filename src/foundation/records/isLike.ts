import { isRecord, type Row } from './rows';

const kindOf = (value: unknown): string =>
  value === null ? 'nothing' : Array.isArray(value) ? 'list' : typeof value;

/** The entries of a list are of one kind, and none is missing. */
const isSound = (value: unknown, example: unknown): boolean =>
  kindOf(value) === kindOf(example) &&
  (!Array.isArray(value) ||
    value.every((one) => (one ?? null) !== null && kindOf(one) === kindOf((example as unknown[])[0] ?? one)));

/** Whether a stored record has its fields as an example has them, and further ones as another has them or not at all. */
export const isLike = (value: unknown, all: object, some: object = {}): value is Row =>
  isRecord(value) &&
  Object.entries(all).every(([name, one]) => value[name] !== null && kindOf(value[name]) === kindOf(one)) &&
  Object.entries(some).every(
    ([name, one]) => (value[name] ?? one) === one || kindOf(value[name]) === kindOf(one),
  );

/** The fields of a stored record that are of the same kinds as in an example, or have none there. */
export const partLike = <Form extends object>(value: unknown, example: Form): Partial<Form> =>
  Object.fromEntries(
    Object.entries(isRecord(value) ? value : {}).filter(([name, one]) => {
      const usual = example[name as keyof Form];
      return (usual ?? null) === null || isSound(one, usual);
    }),
  ) as Partial<Form>;
