import { showQuestionAlert } from '../alerts/alertStore';

/** Asks the user before deleting something. `label` names it, with the amount if it was booked. */
export function confirmDelete(
  label: string,
  onDelete: () => void,
  consequence = 'The accounting entries will be reversed. This cannot be undone.',
): void {
  showQuestionAlert(`Delete ${label}?`, consequence, [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Delete', style: 'destructive', onPress: onDelete },
  ]);
}
