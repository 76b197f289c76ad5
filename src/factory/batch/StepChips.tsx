import { Pressable, StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';

type Props = { steps: readonly number[]; unit: string; onStep: (step: number) => void };

/** Buttons that raise or lower a number by fixed steps. */
export const StepChips = ({ steps, unit, onStep }: Props) => (
  <View style={styles.row}>
    {steps.map((step) => (
      <Pressable
        key={step}
        accessibilityRole="button"
        onPress={() => {
          haptics.selection();
          onStep(step);
        }}
        style={({ pressed }) => [styles.chip, steps.length > 4 && styles.ofThree, pressed && styles.pressed]}
      >
        <Text numberOfLines={1} style={styles.text}>
          {`${step > 0 ? '+' : ''}${step}${unit}`}
        </Text>
      </Pressable>
    ))}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    flexGrow: 1,
    flexBasis: 0,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.sm,
    backgroundColor: colors.primarySoft,
  },
  ofThree: { flexBasis: '30%' },
  pressed: { opacity: 0.6 },
  text: { ...type.amount, color: colors.primaryStrong },
});
