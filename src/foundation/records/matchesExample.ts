import { isRecord, type Row } from './rows';

const typeOf = (value: unknown): string =>
  value === null ? 'nothing' : Array.isArray(value) ? 'list' : typeof value;

/**
 * Whether a value has the type of the example. Every entry of a list must have the type of the example's
 * first entry.
 */
const hasTypeOf = (value: unknown, example: unknown): boolean =>
  typeOf(value) === typeOf(example) &&
  (!Array.isArray(value) ||
    value.every((one) => (one ?? null) !== null && typeOf(one) === typeOf((example as unknown[])[0] ?? one)));

/**
 * Checks a record from storage against examples. The fields of `required` must be there with the same types. Those
 * of `optional` may be missing.
 */
export const matchesExample = (value: unknown, required: object, optional: object = {}): value is Row =>
  isRecord(value) &&
  Object.entries(required).every(
    ([name, one]) => value[name] !== null && typeOf(value[name]) === typeOf(one),
  ) &&
  Object.entries(optional).every(
    ([name, one]) => (value[name] ?? one) === one || typeOf(value[name]) === typeOf(one),
  );

/**
 * The fields of a stored record that have the same type as in the example. Fields without a value in the
 * example may have any type.
 */
export const pickMatchingFields = <Form extends object>(value: unknown, example: Form): Partial<Form> =>
  Object.fromEntries(
    Object.entries(isRecord(value) ? value : {}).filter(([name, one]) => {
      const exampleValue = example[name as keyof Form];
      return (exampleValue ?? null) === null || hasTypeOf(one, exampleValue);
    }),
  ) as Partial<Form>;
