import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { noFocusRing, PANEL_BORDER } from '../look/formStyles';
import { colors, radius, type } from '../look/tokens';
import { Text } from './Text';
import { type DigitKeyboard, type FieldProps, keyboardFor, type Reads, TextInput } from './TextInput';

type Props = Omit<FieldProps, 'value' | 'onChange' | 'onChangeText' | 'style'> & {
  reads: Reads;
  keyboardType?: DigitKeyboard;
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** Stands in front of the number. */
  sign?: string;
  /** Stands behind it. */
  unit?: string;
  /** Outlines a box that differs from what holds now. */
  on?: boolean;
  style?: StyleProp<ViewStyle>;
  /** Stands at the box's end, such as a button. */
  children?: ReactNode;
};

/** More digits than this take smaller letters, whatever the phone's are: one that is cut off reads as another number. */
const LONG = 7;

/** A number being typed, with its sign and unit. */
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
        maxFontSizeMultiplier={value.length > LONG ? 1 : undefined}
        style={[styles.input, value.length > LONG && styles.long]}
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
  // A long number stays whole.
  long: { fontSize: 14 },
});
