import { StyleSheet, View } from 'react-native';
import { field, label as labelStyle } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { type FieldReader, TextInput } from '../../foundation/kit/TextInput';
import { colors, type } from '../../foundation/look/tokens';

type Props = {
  /** Text above the field. */
  caption?: string;
  /** What the number is, for screen readers and tests. */
  label: string;
  value: string;
  onChange: (text: string) => void;
  reads: FieldReader;
};

/** Longer numbers get a smaller font, because a number that is cut off would be misread. */
const MAX_LARGE_DIGITS = 6;

/** A number field in the columns of a bill. */
export const AmountField = ({ caption, label, value, onChange, reads }: Props) => (
  <View style={styles.box}>
    {caption && (
      <Text numberOfLines={1} style={labelStyle}>
        {caption}
      </Text>
    )}
    <TextInput
      accessibilityLabel={label}
      value={value}
      onChangeText={onChange}
      placeholder="0"
      placeholderTextColor={colors.textFaint}
      keyboardType="decimal-pad"
      selectTextOnFocus
      reads={reads}
      maxFontSizeMultiplier={value.length > MAX_LARGE_DIGITS ? 1 : undefined}
      style={[field, styles.input, value.length > MAX_LARGE_DIGITS && styles.long]}
    />
  </View>
);

const styles = StyleSheet.create({
  box: { gap: 4 },
  input: {
    minHeight: 44,
    paddingHorizontal: 8,
    ...type.figure,
    textAlign: 'right',
  },
  long: type.qty,
});
