import { tellMissing } from '../alerts/alertStore';

type UnclearField = {
  /** The modal that it stands in, null on a page. */
  modal: object | null;
  label: string;
  /** What to ask the person. */
  ask: string;
};

const unclear = new Set<UnclearField>();

/** A field holds a text that could mean two things, or nothing. Answers how to take that back. */
export function holdUnclear(field: UnclearField): () => void {
  unclear.add(field);
  return () => unclear.delete(field);
}

/**
 * Asks about the first field of a modal that nobody can read, and tells whether there was one. Whatever submits
 * the modal's form waits for the answer.
 */
export function askAboutFields(modal: object | null): boolean {
  const field = [...unclear].find((one) => one.modal === modal);
  if (field) tellMissing(field.label.replace(/\s*\*/, ''), field.ask);
  return !!field;
}
