import { type ReactNode, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { noFocusRing } from '../foundation/look/formStyles';
import { noteScreenChange, SURPRISE_MS } from '../foundation/kit/doubleTaps';
import { Modal } from '../foundation/kit/Modal';
import { spacing } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';

type Props = {
  /** What it rings for; null while nothing does. */
  about: string | null;
  veil?: string;
  /** The phone's back button does nothing unless it is told otherwise. */
  onBack?: () => void;
  children: ReactNode;
};

const nothing = (): void => {};

/** What calls people from across the room: over every page and sheet, until somebody answers. */
export function RingingModal({ about, veil, onBack = nothing, children }: Props) {
  const cameAt = useRef(0);
  useEffect(() => {
    if (about === null) return;
    cameAt.current = performance.now();
    // A browser presses a button although the view around it has taken the touch.
    noteScreenChange();
  }, [about]);
  /** Whoever presses now means what was there before. */
  const isSurprise = (): boolean => performance.now() - cameAt.current < SURPRISE_MS;
  return (
    <Modal
      visible={about !== null}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="fade"
      avoidKeyboard={false}
      onRequestClose={() => (isSurprise() ? undefined : onBack())}
    >
      {/* What was pressed for one says nothing about the next. */}
      <Content key={about} veil={veil} isSurprise={isSurprise}>
        {children}
      </Content>
    </Modal>
  );
}

/** Hides more of the page than a dialog does. */
const VEIL = 'rgba(15, 23, 42, 0.82)';

type ContentProps = Pick<Props, 'veil' | 'children'> & { isSurprise: () => boolean };

function Content({ veil = VEIL, isSurprise, children }: ContentProps) {
  const insets = useInsets();
  return (
    <View
      // A browser gives the focus to the first thing that takes it: no button, which the next Enter would press.
      tabIndex={-1}
      onStartShouldSetResponderCapture={isSurprise}
      style={[
        styles.screen,
        { backgroundColor: veil, paddingTop: insets.top + 12, paddingBottom: insets.bottom + 12 },
      ]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    ...noFocusRing,
  },
});
