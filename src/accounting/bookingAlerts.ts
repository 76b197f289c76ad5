import { type AlertButton } from 'react-native';
import { showInAppAlert } from '../foundation/alerts/alertStore';
import { confirmDelete } from '../foundation/kit/confirmDelete';
import { NoAnswerError, reasonOf, UnreadableError } from '../foundation/requests/failures';
import { RETRY_MINUTES } from '../foundation/requests/writeOnce';
import { haptics } from '../platform/haptics';

const MUTE = 'The back office gave no proper answer.';

/** Money may have moved although nobody said so: whoever believes the alert must not book it twice. */
export function tellNotBooked(
  error: unknown,
  title = 'Not Saved',
  /** For a refusal without a reason. */
  otherwise = MUTE,
): void {
  haptics.error();
  const isOpen = error instanceof NoAnswerError || error instanceof UnreadableError;
  const reason = reasonOf(error, isOpen ? MUTE : otherwise);
  if (isOpen)
    showInAppAlert(
      'No Answer',
      `${reason}\n\nIt may have gone through all the same. Look at the list, or press again within ${RETRY_MINUTES} minutes: it counts only once.`,
    );
  else showInAppAlert(title, reason || 'Try again');
}

type Booked = {
  title: string;
  /** Lines of the card; those without a text are left out, an empty one stays. */
  lines: (string | false)[];
  /** Names it when somebody wants it gone. */
  label: string;
  remove: () => Promise<unknown>;
  /** The list is to be read again. */
  onChanged: () => void;
};

export function askToDelete({ label, remove, onChanged }: Pick<Booked, 'label' | 'remove' | 'onChanged'>) {
  confirmDelete(label, () => {
    remove()
      .then(haptics.success, (error: unknown) => tellNotBooked(error, 'Not Deleted'))
      .finally(onChanged);
  });
}

/** Shows something booked in full. */
export function showBooked({ title, lines, ...booked }: Booked): void {
  const buttons: AlertButton[] = [
    { text: 'Delete', style: 'destructive', onPress: () => askToDelete(booked) },
    { text: 'Close', style: 'cancel' },
  ];
  showInAppAlert(title, lines.filter((line) => line !== false).join('\n'), buttons);
}
