import { View } from 'react-native';
import { Text } from '../../../foundation/kit/Text';
import { TightText } from '../../../foundation/kit/TightText';
import { rupees } from '../../../foundation/texts/amounts';
import { colors } from '../../../foundation/look/tokens';
import { checkoutStyles } from '../checkoutStyles';

/** An amount that can be read from across the counter. */
export function LargeAmount({
  label,
  value,
  isDue = false,
}: {
  label: string;
  value: number;
  isDue?: boolean;
}) {
  return (
    <View style={[checkoutStyles.spread, { minHeight: 36 }]}>
      <Text style={checkoutStyles.label}>{label}</Text>
      <TightText
        style={[checkoutStyles.money, isDue && (value ? checkoutStyles.due : { color: colors.coMuted })]}
      >
        {rupees(value)}
      </TightText>
    </View>
  );
}
