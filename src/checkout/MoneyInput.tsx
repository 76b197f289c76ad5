import { type StyleProp, Text, TextInput, View, type ViewStyle } from 'react-native';
import { colors, evenDigits, fonts } from '../foundation/tokens';
import { checkoutStyles as styles } from './checkoutStyles';

type Props = {
  label: string;
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  prefix?: string;
  editable?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** An amount being typed, behind its rupee sign. Everything but digits and the point is dropped. */
export function MoneyInput({
  label,
  value,
  onChange,
  placeholder = '0',
  prefix = '₹',
  editable = true,
  style,
}: Props) {
  return (
    <View style={[styles.box, !editable && { backgroundColor: colors.coLine }, style]}>
      <Text style={{ ...evenDigits, fontFamily: fonts.displayBold, fontSize: 15, color: colors.textMuted }}>
        {prefix}
      </Text>
      <TextInput
        accessibilityLabel={label}
        value={value}
        onChangeText={(text) => onChange(text.replace(/[^\d.]/g, ''))}
        placeholder={placeholder}
        placeholderTextColor={colors.textFaint}
        keyboardType="decimal-pad"
        selectTextOnFocus
        editable={editable}
        style={[styles.input, { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 17 }]}
      />
    </View>
  );
}
