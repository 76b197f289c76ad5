import { useState } from 'react';
import { type KeyboardTypeOptions, StyleSheet, View } from 'react-native';
import { field, label as labelStyle } from '../look/formStyles';
import { colors, type } from '../look/tokens';
import { Text } from './Text';
import { type FieldProps, keyboardFor, type TypedAs, TextInput } from './TextInput';

type Props = TypedAs &
  Omit<FieldProps, 'value' | 'onChange' | 'onChangeText' | 'style'> & {
    label: string;
    value: string;
    onChange: (text: string) => void;
    /** For the main amount of a form. */
    big?: boolean;
    /** Its label stands somewhere else, or further up. */
    bare?: boolean;
  };

const NUMBERS: (KeyboardTypeOptions | undefined)[] = ['numeric', 'number-pad', 'decimal-pad'];

/** Of a field for several lines. */
const LEAST = 64;

export function Field({
  label,
  value,
  onChange,
  multiline = false,
  big = false,
  bare = false,
  ...input
}: Props) {
  /** Phones let a long text grow by themselves, browsers do not. */
  const [grown, setGrown] = useState(0);
  return (
    <View style={{ gap: 6 }}>
      {!bare && <Text style={labelStyle}>{label}</Text>}
      <TextInput
        {...input}
        accessibilityLabel={label}
        value={value}
        onChangeText={onChange}
        placeholderTextColor={colors.textFaint}
        selectTextOnFocus={NUMBERS.includes(input.keyboardType ?? keyboardFor(input.reads))}
        multiline={multiline}
        onContentSizeChange={({ nativeEvent }) => multiline && setGrown(nativeEvent.contentSize.height)}
        style={[
          field,
          styles.input,
          multiline && styles.multiline,
          big && styles.big,
          grown > LEAST && { minHeight: grown + 2 },
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  input: { minHeight: 44, ...type.text },
  multiline: { minHeight: LEAST, paddingVertical: 10, textAlignVertical: 'top' },
  big: { minHeight: 54, ...type.priceLarge },
});
