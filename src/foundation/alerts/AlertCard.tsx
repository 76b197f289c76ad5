import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { ignoreStrayTaps } from '../kit/strayTaps';
import { type FeatherName, Icon } from '../kit/Icon';
import { Modal } from '../kit/Modal';
import { Text } from '../kit/Text';
import { colors, elevation, radius, spacing, type } from '../look/tokens';
import { AnimatedView, cubicBezier } from '../../platform/AnimatedView';

/** Entrance animation: the card scales up with an overshoot while it fades in. */
type Entrance = { from: number; overshoot: number; growMs: number; fadeMs: number };

type Props = {
  icon: FeatherName;
  tint: string;
  color: string;
  title?: string;
  message?: string;
  entrance: Entrance;
  onBack: () => void;
  /** The buttons, laid out in a row, or in a column if `stacked`. */
  children: ReactNode;
  stacked?: boolean;
};

/** The "back" ease-out curve, which overshoots and then settles, as a cubic Bézier. */
const backOut = (overshoot: number) => cubicBezier(1 / 3, 1 + overshoot / 3, 2 / 3, 1);

/** The white card that all alerts use, over a dimmed page. A tap beside the card does nothing. */
export function AlertCard({
  icon,
  tint,
  color,
  title,
  message,
  entrance,
  onBack,
  children,
  stacked = false,
}: Props) {
  return (
    <Modal transparent animationType="none" onRequestClose={onBack}>
      <View style={styles.veil}>
        <AnimatedView
          accessibilityRole="alert"
          style={[
            styles.card,
            {
              animationName: [
                { from: { transform: [{ scale: entrance.from }] }, to: { transform: [{ scale: 1 }] } },
                { from: { opacity: 0 }, to: { opacity: 1 } },
              ],
              animationDuration: [entrance.growMs, entrance.fadeMs],
              animationTimingFunction: [backOut(entrance.overshoot), 'ease-out'],
            },
          ]}
        >
          <View style={[styles.badge, { backgroundColor: tint }]}>
            <Icon name={icon} size={26} color={color} />
          </View>
          {!!title && <Text style={styles.title}>{title}</Text>}
          {!!message && (
            <ScrollView style={styles.scroll} contentContainerStyle={styles.scrolled}>
              <Text style={styles.message}>{message}</Text>
            </ScrollView>
          )}
          {stacked ? (
            // A small phone is too low for a long menu, so the buttons scroll.
            <ScrollView style={[styles.buttons, styles.stack]} contentContainerStyle={styles.stacked}>
              {children}
            </ScrollView>
          ) : (
            <View style={[styles.buttons, styles.row]}>{children}</View>
          )}
        </AnimatedView>
      </View>
    </Modal>
  );
}

type ButtonProps = {
  text: string;
  /** Background colour. Without one it is a neutral button, such as Cancel. */
  fill?: string;
  /** The button's share of the width in a row of buttons. */
  grow?: number;
  onPress: () => void;
};

/**
 * Ignores taps right after the card has appeared, because a tap meant for the page would close the alert unread.
 */
export function AlertCardButton({ text, fill, grow, onPress }: ButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={ignoreStrayTaps(onPress)}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: fill ?? colors.borderLight, opacity: pressed ? 0.8 : 1 },
        grow !== undefined && { flexGrow: grow, flexShrink: 1, flexBasis: 0 },
      ]}
    >
      <Text style={[styles.caption, { color: fill ? colors.white : colors.textSecondary }]}>{text}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  veil: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.xl,
    backgroundColor: colors.backdropStrong,
  },
  card: {
    width: '100%',
    maxWidth: 340,
    maxHeight: '90%',
    alignItems: 'center',
    padding: 22,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    ...elevation.md,
  },
  badge: {
    width: 56,
    height: 56,
    borderRadius: 28,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 14,
  },
  title: { ...type.title, color: colors.text, textAlign: 'center' },
  scroll: { flexGrow: 0, flexShrink: 1, minHeight: 20, alignSelf: 'stretch', marginTop: 6 },
  scrolled: { alignItems: 'center' },
  message: { ...type.textSmall, lineHeight: 20, color: colors.textSecondary, textAlign: 'center' },
  buttons: { alignSelf: 'stretch', marginTop: 20 },
  row: { flexDirection: 'row', gap: 10 },
  stack: { flexGrow: 0, flexShrink: 1 },
  stacked: { gap: 10 },
  button: {
    minHeight: 50,
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderRadius: radius.sm,
    alignItems: 'center',
    justifyContent: 'center',
  },
  caption: { ...type.heading, textAlign: 'center' },
});
