import { Alert } from 'react-native';

/** Asks before something booked is deleted. The label names it, with its amount. */
export function confirmDelete(label: string, onDelete: () => void): void {
  Alert.alert(`Delete ${label}?`, 'The accounting entries will be reversed. This cannot be undone.', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Delete', style: 'destructive', onPress: onDelete },
  ]);
}
