import { ScrollView } from 'react-native';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { OptionRow } from '../foundation/kit/OptionRow';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { haptics } from '../platform/haptics';
import type { StaffMember } from './inboxClient';

type Props = {
  visible: boolean;
  staffList: readonly StaffMember[];
  /** Whose chat it is now; nobody's for null and 0. */
  assignedId: number | null;
  onAssign: (staffId: number | null) => void;
  onClose: () => void;
};

/** Gives a chat to a colleague. */
export function StaffAssignModal({ visible, staffList, assignedId, onAssign, onClose }: Props) {
  const row = (id: number | null, name: string) => (
    <OptionRow
      key={id}
      label={name}
      on={id === (assignedId || null)}
      onPress={() => {
        haptics.selection();
        onAssign(id);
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
        {row(null, 'Unassigned')}
        {staffList.map(({ id, name }) => row(id, name))}
      </ScrollView>
    </BottomSheet>
  );
}
