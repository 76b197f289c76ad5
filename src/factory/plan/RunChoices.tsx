import { Pressable, StyleSheet, View } from 'react-native';
import { PANEL_BORDER } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { isTablet } from '../../foundation/look/tablet';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { QtyField } from '../parts/QtyField';

type Props = {
  runs: number;
  onPick: (runs: number) => void;
  onType: (runs: number) => void;
  onFocus: () => void;
};

const COMMON_RUNS = [0.5, 1, 2, 5, 10];

/** Chooses the number of runs of a recipe. The usual numbers are buttons, and any other can be typed. */
export const RunChoices = ({ runs, onPick, onType, onFocus }: Props) => (
  <View style={styles.row}>
    {COMMON_RUNS.map((usual) => {
      const on = Math.abs(runs - usual) < 0.0001;
      return (
        <Pressable
          key={usual}
          accessibilityRole="button"
          accessibilityLabel={`${usual} runs`}
          aria-pressed={on}
          onPress={() => {
            haptics.selection();
            onPick(usual);
          }}
          style={[styles.usual, on && styles.usualOn]}
        >
          <Text style={[styles.text, on && styles.textOn]}>{usual === 0.5 ? '½' : usual}×</Text>
        </Pressable>
      );
    })}
    <QtyField
      label="Runs"
      value={runs}
      unit="×"
      isWeight={false}
      onChange={onType}
      onFocus={onFocus}
      style={styles.typed}
    />
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  usual: {
    flex: 1,
    // "10×". On the smallest phones the field for other numbers gets a line of its own.
    minWidth: 30,
    alignItems: 'center',
    justifyContent: 'center',
    height: 46,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    backgroundColor: colors.surface,
  },
  usualOn: { borderColor: colors.primary, backgroundColor: colors.primary },
  text: { ...tabularDigits, ...type.name, color: colors.textSecondary },
  textOn: { color: colors.white },
  typed: { width: isTablet ? 150 : 112 },
});
