import type { ComponentProps } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Stepper } from '../../foundation/kit/Stepper';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { boxWord } from './mixRules';

type Props = Omit<ComponentProps<typeof Stepper>, 'value' | 'children'> & {
  boxes: number;
  /** Called when the count is tapped, so that a number can be typed. */
  onType: () => void;
};

/** How many equal boxes of a mix the customer takes. */
export const BoxStepper = ({ boxes, onType, ...steps }: Props) => (
  <Stepper value={boxes} {...steps}>
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${boxes} ${boxWord(boxes)}`}
      accessibilityHint="Types the number of boxes"
      onPress={() => {
        haptics.selection();
        onType();
      }}
      style={styles.badge}
    >
      <Text style={styles.count}>{boxes}</Text>
      <Text style={styles.word}>{boxWord(boxes)}</Text>
    </Pressable>
  </Stepper>
);

const styles = StyleSheet.create({
  badge: { height: 42, minWidth: 58, paddingHorizontal: 6, alignItems: 'center', justifyContent: 'center' },
  count: { ...type.price, color: colors.text },
  word: {
    ...type.mark,
    lineHeight: 13,
    letterSpacing: 0.5,
    textTransform: 'uppercase',
    color: colors.textMuted,
  },
});
