import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, SCREEN_X, spacing, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { LABEL_ROLLS, type LabelRoll } from '../labelRolls';
import { printerBox, PrinterButton } from '../PrinterButton';

type Props = { roll: LabelRoll; onRoll: (roll: LabelRoll) => void; onPrinter: () => void };

/** Shows the printer and the label roll that the next print will use. */
export function PrinterBar({ roll, onRoll, onPrinter }: Props) {
  const [picking, setPicking] = useState(false);
  return (
    <View style={styles.bar}>
      <View style={styles.row}>
        <PrinterButton onPress={onPrinter} />
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Label roll ${roll.size} mm`}
          aria-expanded={picking}
          onPress={() => {
            haptics.selection();
            setPicking(!picking);
          }}
          style={printerBox}
        >
          <Text style={styles.name}>{roll.size}</Text>
          <Icon name={picking ? 'chevron-up' : 'chevron-down'} size={16} color={colors.textMuted} />
        </Pressable>
      </View>
      {picking && (
        <View style={styles.row} accessibilityRole="radiogroup" accessibilityLabel="Label roll">
          {LABEL_ROLLS.map((one) => {
            const on = one === roll;
            return (
              <Pressable
                key={one.key}
                accessibilityRole="radio"
                accessibilityLabel={`${one.name}, ${one.size} mm`}
                aria-checked={on}
                onPress={() => {
                  haptics.selection();
                  onRoll(one);
                  setPicking(false);
                }}
                style={[styles.roll, on && styles.rollOn]}
              >
                <View style={styles.shapeRoom}>
                  <View style={[styles.shape, { width: one.w * 0.32, height: one.h * 0.32 }]} />
                </View>
                <Text style={styles.rollName}>{one.name}</Text>
                <Text style={styles.rollSize}>{`${one.size} mm`}</Text>
              </Pressable>
            );
          })}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    gap: spacing.sm,
    paddingHorizontal: SCREEN_X,
    paddingVertical: spacing.sm,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  row: { flexDirection: 'row', gap: spacing.sm },
  name: { flexShrink: 1, ...type.name, color: colors.text },
  roll: {
    flex: 1,
    alignItems: 'center',
    gap: 2,
    paddingVertical: spacing.sm,
    borderRadius: radius.sm,
    borderWidth: 1.5,
    borderColor: colors.border,
  },
  rollOn: { borderColor: colors.primary, backgroundColor: colors.primarySoft },
  shapeRoom: { height: 52, justifyContent: 'center' },
  shape: {
    borderRadius: 2,
    borderWidth: 1.5,
    borderColor: colors.textMuted,
    backgroundColor: colors.surface,
  },
  rollName: { ...type.tag, color: colors.text },
  rollSize: { ...type.label, color: colors.textMuted },
});
