import { showInfoAlert, showQuestionAlert } from '../foundation/alerts/alertStore';
import { haptics } from '../platform/haptics';
import type { ProductCategory } from './productRecords';

type Actions = { onRename: () => void; onDelete: () => void };

/** Offers to rename or delete a category, and asks for confirmation before deleting it. */
export function askCategoryAction(
  { name }: ProductCategory,
  count: number,
  { onRename, onDelete }: Actions,
): void {
  haptics.medium();
  const askToDelete = (): void =>
    showQuestionAlert(
      `Delete "${name}"?`,
      'The products are kept and become uncategorised. This cannot be undone.',
      [
        { text: 'Keep', style: 'cancel' },
        { text: 'Delete', style: 'destructive', onPress: onDelete },
      ],
    );
  showInfoAlert(
    name,
    `${count} product(s). Rename this category, or delete it (its products stay, uncategorised).`,
    [
      { text: 'Rename', onPress: onRename },
      { text: 'Delete', style: 'destructive', onPress: askToDelete },
      { text: 'Cancel', style: 'cancel' },
    ],
  );
}
