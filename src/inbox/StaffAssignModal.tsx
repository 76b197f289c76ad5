import { ScrollView } from 'react-native';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { LoadingOrFailedState } from '../foundation/kit/LoadState';
import { OptionRow } from '../foundation/kit/OptionRow';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { haptics } from '../platform/haptics';
import type { StaffMember } from './inboxClient';

/** The staff members, or the error if they could not be loaded. */
export type StaffList = { data?: readonly StaffMember[]; error: string; retry?: () => unknown };

type Props = {
  visible: boolean;
  staff: StaffList;
  /** Id of the staff member who has the chat; null or 0 if it is unassigned. */
  assignedId: number | null;
  /** Called with null to unassign the chat. */
  onAssign: (staffId: number | null, name: string | null) => void;
  onClose: () => void;
};

export function StaffAssignModal({ visible, staff, assignedId, onAssign, onClose }: Props) {
  const row = (id: number | null, name: string | null) => (
    <OptionRow
      key={id}
      label={name ?? 'Unassigned'}
      on={id === (assignedId || null)}
      onPress={() => {
        haptics.selection();
        onAssign(id, name);
        onClose();
      }}
    />
  );
  return (
    <BottomSheet visible={visible} onClose={onClose}>
      <SheetHeader title="Assign Conversation" onClose={onClose} />
      <ScrollView
        style={{ flexGrow: 0, flexShrink: 1, maxHeight: 420 }}
        contentContainerStyle={{ padding: 8 }}
      >
        {row(null, null)}
        {staff.data?.map(({ id, name }) => row(id, name)) ?? (
          <LoadingOrFailedState problem={staff.error} onRetry={staff.retry} />
        )}
      </ScrollView>
    </BottomSheet>
  );
}
