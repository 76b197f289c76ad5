import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { colors, fonts } from '../foundation/tokens';
import { haptics } from '../platform/haptics';

type Props = {
  value: number;
  /** What is counted, for screen readers and tests. */
  what: string;
  /** The next step down takes it out of the bill. */
  removes?: boolean;
  /** At 1 there is no step down. */
  stopsAtOne?: boolean;
  onStep: (delta: 1 | -1) => void;
};

/** Minus, the count, plus. */
export function Stepper({ value, what, removes = false, stopsAtOne = false, onStep }: Props) {
  const stopped = stopsAtOne && value <= 1;
  const step = (delta: 1 | -1) => (): void => {
    haptics.light();
    onStep(delta);
  };
  return (
    <View style={styles.stepper}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={removes ? `Remove ${what}` : `One less ${what}`}
        accessibilityState={{ disabled: stopped }}
        disabled={stopped}
        hitSlop={{ left: 6, top: 6, bottom: 6 }}
        onPress={step(-1)}
        style={[styles.button, stopped && { opacity: 0.35 }]}
      >
        <Icon
          name={removes ? 'trash-2' : 'minus'}
          size={15}
          color={removes ? colors.danger : colors.primary}
        />
      </Pressable>
      <Text accessibilityLabel={`${value} ${what}`} style={styles.value}>
        {value}
      </Text>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`One more ${what}`}
        hitSlop={{ right: 6, top: 6, bottom: 6 }}
        onPress={step(1)}
        style={styles.button}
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
    borderRadius: 12,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSoft,
  },
  button: { width: 36, height: 42, alignItems: 'center', justifyContent: 'center' },
  value: {
    minWidth: 24,
    textAlign: 'center',
    fontFamily: fonts.displayBold,
    fontSize: 15,
    color: colors.text,
  },
});
