/** Called for every field of an answer, like the second argument of `JSON.stringify`. */
type Form = (field: string, value: unknown) => unknown;

/** Not for `success`: the text "0" would count as a success. */
const isBoolean = (field: string, value: unknown): boolean =>
  typeof value === 'boolean' && field !== 'success';

/** Flags that the demo shop keeps as 0 and 1. Other fields may contain these as numbers. */
const FLAG = /^(is|has|can|show|needs|notify)_|_enabled$|_visible$/;

/**
 * Back offices differ in how they send the same answer: numbers as text, flags as true, 1 or "1", and without fields
 * that are null or lists that are empty. The app understands all of it, so each run of the tests uses one of these
 * forms.
 */
const FORMS: Record<string, Form> = {
  'as the demo shop keeps them': (_, value) => value,
  'with numbers as text': (_, value) => (typeof value === 'number' ? String(value) : value),
  'with 1 for true': (field, value) => (isBoolean(field, value) ? Number(value) : value),
  'with "1" for true': (field, value) => (isBoolean(field, value) ? String(Number(value)) : value),
  'with true for 1': (field, value) =>
    FLAG.test(field) && (value === 0 || value === 1) ? value === 1 : value,
  'without fields that are null': (_, value) => value ?? undefined,
  'without empty lists': (_, value) => (Array.isArray(value) && !value.length ? undefined : value),
};

const forms = Object.entries(FORMS);

/** Only tests have a seed. */
const seed = Number(process.env.SEED ?? 0);

const [name, form] = forms[seed % forms.length]!;

/** The form of this run. */
export const answerForm = form;

/** Shown when a test fails. */
export const howToRepeat = `SEED=${seed} repeats this run. The back office sent its answers ${name}.`;
