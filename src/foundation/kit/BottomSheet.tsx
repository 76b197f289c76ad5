import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { centeredColumn } from '../look/formStyles';
import { colors, radius } from '../look/tokens';
import { useInsets } from '../look/useInsets';
import { AnimatedView, cubicBezier } from '../../platform/AnimatedView';
import { BottomBar } from './BottomBar';
import { ignoreStrayTaps } from './strayTaps';
import { KeyboardShell } from './KeyboardShell';
import { Modal } from './Modal';

type Props = {
  visible: boolean;
  /** Called on a tap beside the sheet and on the back key. */
  onClose: () => void;
  /** A tap beside the sheet does not close it, so that no input is lost. */
  ignoresOutsideTap?: boolean;
  /** Slides in from the bottom. Otherwise the sheet fades in. */
  slides?: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

const SLIDE = {
  animationName: { from: { transform: [{ translateY: '100%' }] }, to: { transform: [{ translateY: '0%' }] } },
  animationDuration: 260,
  animationTimingFunction: cubicBezier(0.2, 0.8, 0.2, 1),
};

/**
 * A sheet at the bottom of the screen over a dimmed page. It stays clear of the status bar, the navigation
 * bar and the keyboard.
 */
export function BottomSheet({
  visible,
  onClose,
  ignoresOutsideTap = false,
  slides = true,
  style,
  children,
}: Props) {
  const insets = useInsets();
  return (
    <Modal visible={visible} transparent animationType="fade" onRequestClose={onClose} avoidKeyboard={false}>
      <KeyboardShell style={[styles.veil, { paddingTop: insets.top }]}>
        <Pressable
          aria-hidden
          focusable={false}
          // Ignores the second tap of the double tap that opened the sheet.
          onPress={ignoresOutsideTap ? undefined : ignoreStrayTaps(onClose)}
          style={StyleSheet.absoluteFill}
        />
        <AnimatedView style={[styles.sheet, slides && SLIDE]}>
          <BottomBar style={[styles.inside, style]}>{children}</BottomBar>
        </AnimatedView>
      </KeyboardShell>
    </Modal>
  );
}

const styles = StyleSheet.create({
  veil: { justifyContent: 'flex-end', backgroundColor: colors.backdrop },
  sheet: { flexShrink: 1, ...centeredColumn(640) },
  inside: {
    flexShrink: 1,
    borderTopLeftRadius: radius.lg,
    borderTopRightRadius: radius.lg,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
});
