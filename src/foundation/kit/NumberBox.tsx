import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { noFocusRing, PANEL_BORDER } from '../look/formStyles';
import { colors, radius, type } from '../look/tokens';
import { Text } from './Text';
import { type DigitKeyboard, type FieldProps, type FieldReader, keyboardFor, TextInput } from './TextInput';

type Props = Omit<FieldProps, 'value' | 'onChange' | 'onChangeText' | 'style'> & {
  reads: FieldReader;
  keyboardType?: DigitKeyboard;
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** Shown before the number, such as ₹. */
  sign?: string;
  /** Shown after the number. */
  unit?: string;
  /** Highlights the border, for a value that differs from the current one. */
  on?: boolean;
  style?: StyleProp<ViewStyle>;
  /** Shown at the end of the box, such as a button. */
  children?: ReactNode;
};

/**
 * Longer numbers get smaller digits and ignore the phone's font size, because a number that is cut off looks
 * like another one.
 */
const MAX_LARGE_DIGITS = 7;

/** A text field for a number, with its sign and unit. */
export function NumberBox({
  label,
  value,
  onChange,
  sign,
  unit,
  on = false,
  editable = true,
  reads,
  keyboardType = keyboardFor(reads) ?? 'decimal-pad',
  style,
  children,
  ...input
}: Props) {
  return (
    <View style={[styles.box, on && styles.on, !editable && styles.off, style]}>
      {sign && <Text style={styles.affix}>{sign}</Text>}
      <TextInput
        reads={reads}
        keyboardType={keyboardType}
        returnKeyType="done"
        selectTextOnFocus
        placeholderTextColor={colors.textFaint}
        {...input}
        accessibilityLabel={label}
        value={value}
        onChangeText={onChange}
        editable={editable}
        maxFontSizeMultiplier={value.length > MAX_LARGE_DIGITS ? 1 : undefined}
        style={[styles.input, value.length > MAX_LARGE_DIGITS && styles.long]}
      />
      {unit && (
        <Text style={styles.affix} numberOfLines={1}>
          {unit}
        </Text>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 46,
    paddingHorizontal: 12,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    backgroundColor: colors.surface,
  },
  on: { borderColor: colors.primary },
  off: { backgroundColor: colors.surfaceMuted },
  affix: { maxWidth: 70, ...type.name, color: colors.textMuted },
  input: {
    flex: 1,
    minWidth: 0,
    height: '100%',
    padding: 0,
    ...noFocusRing,
    ...type.price,
    color: colors.text,
  },
  // Small enough to show the whole number.
  long: { fontSize: 14 },
});
