import { ScrollView } from 'react-native';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { UnloadedState } from '../foundation/kit/LoadState';
import { OptionRow } from '../foundation/kit/OptionRow';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { haptics } from '../platform/haptics';
import type { StaffMember } from './inboxClient';

/** The colleagues, or why they are not there. */
export type StaffList = { data?: readonly StaffMember[]; error: string; retry?: () => unknown };

type Props = {
  visible: boolean;
  staff: StaffList;
  /** Whose chat it is now; nobody's for null and 0. */
  assignedId: number | null;
  /** Null for nobody. */
  onAssign: (staffId: number | null, name: string | null) => void;
  onClose: () => void;
};

/** Gives a chat to a colleague. */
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
          <UnloadedState problem={staff.error} onRetry={staff.retry} />
        )}
      </ScrollView>
    </BottomSheet>
  );
}
