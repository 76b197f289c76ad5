import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors, SCREEN_X } from '../look/tokens';
import { useInsets } from '../look/useInsets';
import { IconButton } from './IconButton';
import { KeyboardShell } from './KeyboardShell';
import { Modal } from './Modal';
import { MoneyHeader } from './MoneyHeader';
import { useHeld } from './useHeld';

type Props = {
  visible?: boolean;
  title: string;
  subtitle?: string;
  /** The back arrow and the back key. */
  onBack: () => void;
  /** A cross at the right leads back too. */
  crossed?: boolean;
  /** Something runs that nobody should leave alone: there is no way back for a while. */
  locked?: boolean;
  /** Stands at the right of the title. */
  aside?: ReactNode;
  /** Stays in sight below the content, above the keyboard. */
  foot?: ReactNode;
  children: ReactNode;
};

/** A page that another one opens over itself. */
export function PageSheet({
  visible = true,
  title,
  subtitle,
  onBack,
  crossed = false,
  locked = false,
  aside,
  foot,
  children,
}: Props) {
  const insets = useInsets();
  const isHeld = useHeld(locked);
  return (
    <Modal
      visible={visible}
      animationType="slide"
      onRequestClose={isHeld ? () => {} : onBack}
      avoidKeyboard={false}
    >
      {/* The foot's own padding covers the phone's bar already. */}
      <KeyboardShell offset={insets.bottom} style={styles.page}>
        <MoneyHeader title={title} subtitle={subtitle} onBack={onBack} locked={locked}>
          {aside}
          {crossed && <IconButton icon="x" label="Close" size={40} disabled={isHeld} onPress={onBack} />}
        </MoneyHeader>
        {children}
        {!!foot && <View style={[styles.foot, { paddingBottom: Math.max(12, insets.bottom) }]}>{foot}</View>}
      </KeyboardShell>
    </Modal>
  );
}

const styles = StyleSheet.create({
  page: { backgroundColor: colors.bg },
  foot: {
    gap: 10,
    paddingHorizontal: SCREEN_X,
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
});
