import { useState } from 'react';
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { quantityReader } from '../../foundation/kit/QuantityBox';
import { Text } from '../../foundation/kit/Text';
import { useNumberText } from '../../foundation/kit/useNumberText';
import { roundTo } from '../../foundation/texts/numbers';
import { isTablet } from '../../foundation/look/tablet';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';

type Props = {
  /** Names the field for screen readers and tests. */
  label: string;
  /** The quantity in `unit`. */
  value: number;
  unit: string;
  isWeight: boolean;
  /** Highlights the field because its value differs from the saved one. */
  on?: boolean;
  autoFocus?: boolean;
  style?: StyleProp<ViewStyle>;
  onChange: (quantity: number) => void;
  onFocus?: () => void;
};

/** Field for a quantity. Kilograms can also be typed in grams; a value below 1 kg is shown in grams at first. */
export function QtyField({
  label,
  value,
  unit,
  isWeight,
  on = false,
  onChange,
  onFocus,
  style,
  ...box
}: Props) {
  const hasGrams = isWeight && /^\s*kgs?\s*$/i.test(unit);
  const [inGrams, setInGrams] = useState(hasGrams && value > 0 && value < 1);
  /** The value before typing began. It applies while the typed text cannot be read. */
  const [valueBefore, setValueBefore] = useState(value);
  const perUnit = inGrams ? 1000 : 1;
  // An entered 0 is shown, so that it does not look like an empty field.
  const shown = value > 0 || on ? String(roundTo(value * perUnit, 6)) : '';
  const reads = quantityReader(inGrams ? 'g' : unit);
  const typed = useNumberText(value, shown, reads);

  return (
    <NumberBox
      {...box}
      on={on}
      label={label}
      value={typed.text}
      placeholder="0"
      unit={hasGrams ? undefined : unit}
      style={[styles.box, hasGrams && styles.switching, style]}
      reads={reads}
      onFocus={() => {
        if (!typed.isTyping) {
          typed.type(shown);
          setValueBefore(value);
        }
        onFocus?.();
      }}
      onBlur={typed.onBlur}
      onChange={(text) => {
        // In kilograms a typed comma becomes a decimal point at once. This shows the cook that "1,500" means 1.5 kg.
        const entered = isWeight && !inGrams ? text.replace(',', '.') : text;
        const reading = reads(entered);
        typed.type(entered);
        if (!typed.isTyping) setValueBefore(value);
        const valueBeforeTyping = typed.isTyping ? valueBefore : value;
        const fallbackValue = reading.is === 'unclear' ? valueBeforeTyping : 0;
        onChange(reading.is === 'read' ? reading.value / perUnit : fallbackValue);
      }}
    >
      {hasGrams && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`${label} in ${inGrams ? 'g' : 'kg'}`}
          hitSlop={{ top: 4, bottom: 4, right: 6 }}
          onPress={() => {
            haptics.selection();
            setInGrams(!inGrams);
            typed.drop();
          }}
          style={({ pressed }) => [styles.unit, pressed && styles.pressed]}
        >
          <Text style={styles.unitText}>{inGrams ? 'g' : 'kg'}</Text>
        </Pressable>
      )}
    </NumberBox>
  );
}

const styles = StyleSheet.create({
  box: { width: isTablet ? 164 : 136 },
  switching: { paddingRight: 3 },
  unit: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 36,
    height: 38,
    borderRadius: radius.field,
    backgroundColor: colors.surfaceMuted,
  },
  pressed: { opacity: 0.6 },
  unitText: { ...type.button, color: colors.primary },
});
