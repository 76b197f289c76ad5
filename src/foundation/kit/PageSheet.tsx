import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { colors, SCREEN_X } from '../look/tokens';
import { BottomBar } from './BottomBar';
import { IconButton } from './IconButton';
import { KeyboardShell } from './KeyboardShell';
import { Modal } from './Modal';
import { MoneyHeader } from './MoneyHeader';
import { useTimedLock } from './useTimedLock';

type Props = {
  visible?: boolean;
  title: string;
  subtitle?: string;
  /** Called on the back arrow and on the back key. */
  onBack: () => void;
  /** Also shows a closing cross at the right. */
  closable?: boolean;
  /** Disables the way back for a while, because the user should wait for something that is running. */
  locked?: boolean;
  /** Shown at the right of the title. */
  aside?: ReactNode;
  /** Stays visible below the content, above the keyboard. */
  foot?: ReactNode;
  children: ReactNode;
};

/** A full-screen modal that looks like a page. */
export function PageSheet({
  visible = true,
  title,
  subtitle,
  onBack,
  closable = false,
  locked = false,
  aside,
  foot,
  children,
}: Props) {
  const isLocked = useTimedLock(locked);
  return (
    <Modal
      visible={visible}
      animationType="slide"
      onRequestClose={isLocked ? () => {} : onBack}
      avoidKeyboard={false}
    >
      <KeyboardShell style={styles.page}>
        <MoneyHeader title={title} subtitle={subtitle} onBack={onBack} locked={locked}>
          {aside}
          {closable && <IconButton icon="x" label="Close" size={40} disabled={isLocked} onPress={onBack} />}
        </MoneyHeader>
        {children}
        {foot ? (
          <BottomBar style={styles.foot}>{foot}</BottomBar>
        ) : (
          // Otherwise the navigation buttons would cover the last row of a list.
          <BottomBar least={0} />
        )}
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
