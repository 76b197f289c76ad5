import { StyleSheet, useWindowDimensions, View } from 'react-native';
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
export function AmountField({ caption, label, value, onChange, reads }: Props) {
  const { fontScale } = useWindowDimensions();
  const isLong = value.length * fontScale > MAX_LARGE_DIGITS;
  return (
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
        maxFontSizeMultiplier={isLong ? 1 : undefined}
        style={[field, styles.input, isLong && styles.long]}
      />
    </View>
  );
}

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
