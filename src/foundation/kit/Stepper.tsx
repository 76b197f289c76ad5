import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { haptics } from '../../platform/haptics';
import { colors, fonts } from '../tokens';
import { Icon } from './Icon';

type Props = {
  /** What is counted, for screen readers: "Quantity", "Boxes of Diwali Mix". */
  label: string;
  /** Stands between the buttons: a number, or something drawn by the caller. */
  children: ReactNode;
  onStep: (step: 1 | -1) => void;
  /** Nothing below the shown value: the minus is faint and does nothing. */
  atLeast?: boolean;
  /** A bin says that the next step down takes the thing away. */
  minusRemoves?: boolean;
  size?: number;
  style?: StyleProp<ViewStyle>;
};

/** Minus, a value and plus, with a light haptic at each step. */
export function Stepper({
  label,
  children,
  onStep,
  atLeast = false,
  minusRemoves = false,
  size = 42,
  style,
}: Props) {
  const step = (by: 1 | -1) => () => {
    haptics.light();
    if (by > 0 || !atLeast) onStep(by);
  };
  const button = { width: size, height: size, borderRadius: size / 4 };
  return (
    <View style={[styles.row, style]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${label}: less`}
        accessibilityState={{ disabled: atLeast }}
        style={({ pressed }) => [styles.button, button, pressed && styles.pressed]}
        onPress={step(-1)}
      >
        <Icon
          name={minusRemoves ? 'trash-2' : 'minus'}
          size={17}
          color={minusRemoves ? colors.danger : atLeast ? colors.textFaint : colors.primary}
        />
      </Pressable>
      {typeof children === 'object' ? (
        children
      ) : (
        <Text style={styles.value} accessibilityLabel={label}>
          {children}
        </Text>
      )}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${label}: more`}
        style={({ pressed }) => [styles.button, button, pressed && styles.pressed]}
        onPress={step(1)}
      >
        <Icon name="plus" size={17} color={colors.primary} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  button: { alignItems: 'center', justifyContent: 'center', backgroundColor: colors.primarySoft },
  pressed: { opacity: 0.6 },
  value: {
    minWidth: 38,
    paddingHorizontal: 6,
    textAlign: 'center',
    fontFamily: fonts.displayBold,
    fontSize: 17,
    color: colors.text,
  },
});
