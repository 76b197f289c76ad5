import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { SheetButtons } from '../foundation/kit/SheetButtons';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { colors } from '../foundation/tokens';

type Props = {
  visible: boolean;
  title: string;
  subtitle?: string;
  confirmLabel: string;
  confirmColor?: string;
  busy?: boolean;
  disabled?: boolean;
  onConfirm: () => void;
  /** Also while it is busy: the work then goes on without the sheet. */
  onClose: () => void;
  children: ReactNode;
};

/** A question to people on the factory's floor: a few fields and one thing to do. */
export const FloorSheet = ({
  visible,
  title,
  subtitle,
  confirmLabel,
  confirmColor = colors.success,
  busy,
  disabled,
  onConfirm,
  onClose,
  children,
}: Props) => (
  <BottomSheet visible={visible} onClose={onClose}>
    <SheetHeader title={title} subtitle={subtitle} onClose={onClose} />
    <View style={styles.content}>{children}</View>
    <SheetButtons
      submitLabel={confirmLabel}
      color={confirmColor}
      busy={busy}
      disabled={disabled}
      mayLeave
      onCancel={onClose}
      onSubmit={onConfirm}
    />
  </BottomSheet>
);

const styles = StyleSheet.create({ content: { flexShrink: 1 } });
