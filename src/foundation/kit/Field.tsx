import { type KeyboardTypeOptions, StyleSheet, View } from 'react-native';
import { field, label as labelStyle } from '../formStyles';
import { colors, fonts } from '../tokens';
import { Text } from './Text';
import { TextInput } from './TextInput';

type Props = {
  label: string;
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  keyboardType?: KeyboardTypeOptions;
  multiline?: boolean;
  /** For the main amount of a form. */
  big?: boolean;
  autoFocus?: boolean;
};

const NUMBERS: KeyboardTypeOptions[] = ['numeric', 'number-pad', 'decimal-pad'];

export function Field({
  label,
  value,
  onChange,
  placeholder,
  keyboardType = 'default',
  multiline = false,
  big = false,
  autoFocus = false,
}: Props) {
  return (
    <View style={{ gap: 6 }}>
      <Text style={labelStyle}>{label}</Text>
      <TextInput
        accessibilityLabel={label}
        value={value}
        onChangeText={onChange}
        placeholder={placeholder}
        placeholderTextColor={colors.textFaint}
        keyboardType={keyboardType}
        selectTextOnFocus={NUMBERS.includes(keyboardType)}
        multiline={multiline}
        autoFocus={autoFocus}
        style={[field, styles.input, multiline && styles.multiline, big && styles.big]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  input: { minHeight: 44, fontSize: 14 },
  multiline: { minHeight: 64, paddingVertical: 10, textAlignVertical: 'top' },
  big: { minHeight: 54, fontFamily: fonts.displayBold, fontSize: 22 },
});
