import { showWarningAlert } from '../alerts/alertStore';

type UnclearField = {
  /** The modal that the field is in, or null on a page. */
  modal: object | null;
  label: string;
  /** The question for the user. */
  ask: string;
};

const unclearFields = new Set<UnclearField>();

/** Registers a field whose text is ambiguous or unreadable. Returns a function that removes it again. */
export function registerUnclearField(field: UnclearField): () => void {
  unclearFields.add(field);
  return () => unclearFields.delete(field);
}

/**
 * Asks the user about the first unclear field in a modal. Returns whether there was one, in which case the
 * form must not be submitted yet.
 */
export function warnAboutUnclearField(modal: object | null): boolean {
  const field = [...unclearFields].find((other) => other.modal === modal);
  if (field) showWarningAlert(field.label.replace(/\s*\*/, ''), field.ask);
  return !!field;
}
