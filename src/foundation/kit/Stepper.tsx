import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { haptics } from '../../platform/haptics';
import { colors, radius, type } from '../look/tokens';
import { ignoreStrayTaps, useLayoutShiftOnUnmount } from './strayTaps';
import { Icon } from './Icon';
import { Text } from './Text';

type Props = {
  value: number;
  /** What is counted, for screen readers and tests. */
  what: string;
  /** The minus button removes the item, so it shows a trash can. */
  removes?: boolean;
  min?: number;
  max?: number;
  onStep: (delta: 1 | -1) => void;
  /** Shown between the buttons instead of the plain number. */
  children?: ReactNode;
};

/** A minus button, the count and a plus button. */
export function Stepper({
  value,
  what,
  removes = false,
  min = -Infinity,
  max = Infinity,
  onStep,
  children,
}: Props) {
  useLayoutShiftOnUnmount();
  const atMin = value <= min;
  const atMax = value >= max;
  const step = (delta: 1 | -1) => (): void => {
    haptics.light();
    onStep(delta);
  };
  return (
    <View style={styles.stepper}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={removes ? `Remove ${what}` : `One less ${what}`}
        disabled={atMin}
        hitSlop={{ left: 6, top: 6, bottom: 6 }}
        onPress={ignoreStrayTaps(step(-1))}
        style={({ pressed }) => [styles.button, atMin && styles.stopped, pressed && styles.pressed]}
      >
        <Icon
          name={removes ? 'trash-2' : 'minus'}
          size={16}
          color={removes ? colors.danger : colors.primary}
        />
      </Pressable>
      {children ?? (
        <Text accessibilityLabel={`${value} ${what}`} style={styles.value}>
          {value}
        </Text>
      )}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`One more ${what}`}
        disabled={atMax}
        hitSlop={{ right: 6, top: 6, bottom: 6 }}
        onPress={step(1)}
        style={({ pressed }) => [styles.button, atMax && styles.stopped, pressed && styles.pressed]}
      >
        <Icon name="plus" size={16} color={colors.primary} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  stepper: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSoft,
  },
  button: { width: 40, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: radius.sm },
  stopped: { opacity: 0.35 },
  pressed: { backgroundColor: colors.primarySoft },
  value: { minWidth: 24, textAlign: 'center', ...type.price, color: colors.text },
});
