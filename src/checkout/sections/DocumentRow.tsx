import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors } from '../../foundation/tokens';
import { haptics } from '../../platform/haptics';
import { checkoutStyles } from '../checkoutStyles';
import { type DocumentType, isOrderType } from '../documentTypes';

type Props = { value: DocumentType; onChange: (type: DocumentType) => void };

const QUICK: { type: DocumentType; text: string; icon: string }[] = [
  { type: 'cash', text: 'Counter Bill', icon: 'shopping-bag' },
  { type: 'delivery', text: 'Delivery', icon: 'truck' },
  { type: 'pickup', text: 'Pickup', icon: 'package' },
];

/** The three everyday documents, one tap away. */
export function DocumentRow({ value, onChange }: Props) {
  return (
    <View style={checkoutStyles.row}>
      {QUICK.map(({ type, text, icon }) => {
        const on = type === 'cash' ? !isOrderType(value) : value === type;
        return (
          <Pressable
            key={type}
            accessibilityRole="button"
            aria-selected={on}
            onPress={() => {
              haptics.light();
              // A GST bill is a counter bill already.
              if (!on) onChange(type);
            }}
            style={[checkoutStyles.chip, styles.button, on && checkoutStyles.chipOn]}
          >
            <Icon name={icon} size={16} color={on ? colors.coGreenStrong : colors.coMuted} />
            <Text numberOfLines={1} style={[checkoutStyles.chipText, on && checkoutStyles.chipTextOn]}>
              {text}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  // The longest name gets the most room.
  button: { flexGrow: 1, flexShrink: 1, flexDirection: 'row', gap: 6, minHeight: 46, paddingHorizontal: 8 },
});
