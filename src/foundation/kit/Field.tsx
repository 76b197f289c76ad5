import { useState } from 'react';
import { type KeyboardTypeOptions, StyleSheet, View } from 'react-native';
import { field, label as labelStyle } from '../look/formStyles';
import { TIGHT_FONT_SCALE } from '../look/tablet';
import { colors, type } from '../look/tokens';
import { Text } from './Text';
import { type FieldProps, keyboardFor, type ReaderProps, TextInput } from './TextInput';

type Props = ReaderProps &
  Omit<FieldProps, 'value' | 'onChange' | 'onChangeText' | 'style'> & {
    label: string;
    value: string;
    onChange: (text: string) => void;
    /** For the main amount of a form. */
    big?: boolean;
    /** Draws no label, because there is one elsewhere. Screen readers still get it. */
    bare?: boolean;
  };

const NUMBER_KEYBOARDS: (KeyboardTypeOptions | undefined)[] = ['numeric', 'number-pad', 'decimal-pad'];

/** Minimum height of a multi-line field. */
const MIN_MULTILINE_HEIGHT = 64;

export function Field({
  label,
  value,
  onChange,
  multiline = false,
  big = false,
  bare = false,
  ...input
}: Props) {
  /** Phones grow a multi-line field with its text, browsers do not. */
  const [contentHeight, setContentHeight] = useState(0);
  return (
    <View style={{ gap: 6 }}>
      {!bare && <Text style={labelStyle}>{label}</Text>}
      <TextInput
        maxFontSizeMultiplier={big ? TIGHT_FONT_SCALE : undefined}
        {...input}
        accessibilityLabel={label}
        value={value}
        onChangeText={onChange}
        placeholderTextColor={colors.textFaint}
        selectTextOnFocus={NUMBER_KEYBOARDS.includes(input.keyboardType ?? keyboardFor(input.reads))}
        multiline={multiline}
        onContentSizeChange={({ nativeEvent }) =>
          multiline && setContentHeight(nativeEvent.contentSize.height)
        }
        style={[
          field,
          styles.input,
          multiline && styles.multiline,
          big && styles.big,
          contentHeight > MIN_MULTILINE_HEIGHT && { minHeight: contentHeight + 2 },
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  input: { minHeight: 44, ...type.text },
  multiline: { minHeight: MIN_MULTILINE_HEIGHT, paddingVertical: 10, textAlignVertical: 'top' },
  big: { minHeight: 54, ...type.priceLarge },
});
