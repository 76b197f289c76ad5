import type { AlertButton } from 'react-native';
import { askStaff } from '../foundation/alerts/alertStore';
import { tellNotBooked } from '../foundation/alerts/tellNotBooked';
import { confirmDelete } from '../foundation/kit/confirmDelete';
import { haptics } from '../platform/haptics';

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

export function askToDeleteBooking({
  label,
  remove,
  onChanged,
}: Pick<Booked, 'label' | 'remove' | 'onChanged'>) {
  confirmDelete(label, () => {
    remove()
      .then(haptics.success, (error: unknown) => tellNotBooked(error, 'Not Deleted'))
      .finally(onChanged);
  });
}

/** Shows something booked in full. */
export function showBooked({ title, lines, ...booked }: Booked): void {
  const buttons: AlertButton[] = [
    { text: 'Delete', style: 'destructive', onPress: () => askToDeleteBooking(booked) },
    { text: 'Close', style: 'cancel' },
  ];
  askStaff(title, lines.filter((line) => line !== false).join('\n'), buttons);
}
