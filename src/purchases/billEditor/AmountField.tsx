import { StyleSheet, View } from 'react-native';
import { field, label as labelStyle } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { type Reads, TextInput } from '../../foundation/kit/TextInput';
import { colors, type } from '../../foundation/look/tokens';

type Props = {
  /** Stands above the box. */
  caption?: string;
  /** What the number is, for screen readers and tests. */
  label: string;
  value: string;
  onChange: (text: string) => void;
  reads: Reads;
};

/** A longer number takes smaller letters, whatever the phone's are: one that is cut off reads as another. */
const LONG = 6;

/** A number in a bill's columns. */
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
      maxFontSizeMultiplier={value.length > LONG ? 1 : undefined}
      style={[field, styles.input, value.length > LONG && styles.long]}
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
