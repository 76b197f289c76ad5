import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { colors, radius } from '../look/tokens';
import { useInsets } from '../look/useInsets';
import { ignoreStrayTaps } from './strayTaps';
import { Modal } from './Modal';

type Props = {
  visible: boolean;
  /** Called on a tap beside the card and on the back key. */
  onClose: () => void;
  children: ReactNode;
};

/** A small card in the middle of the screen over a dimmed page, above the keyboard. */
export function Dialog({ visible, onClose, children }: Props) {
  const insets = useInsets();
  return (
    <Modal visible={visible} transparent animationType="fade" onRequestClose={onClose}>
      <View style={[styles.page, { paddingTop: Math.max(16, insets.top) }]}>
        <Pressable aria-hidden focusable={false} style={styles.veil} onPress={ignoreStrayTaps(onClose)} />
        <View accessibilityViewIsModal style={styles.card}>
          {children}
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 16 },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: colors.backdrop },
  card: {
    width: '100%',
    maxWidth: 480,
    maxHeight: '100%',
    paddingBottom: 16,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
});
