import { StyleSheet, View } from 'react-native';
import type { FeatherName } from '../../../foundation/kit/Icon';
import { checkoutStyles } from '../checkoutStyles';
import { ChoiceChip } from '../ChoiceChip';
import { type DocumentType, isOrderType } from '../documentTypes';

type Props = { value: DocumentType; onChange: (type: DocumentType) => void };

const QUICK: { type: DocumentType; text: string; icon: FeatherName }[] = [
  { type: 'cash', text: 'Counter Bill', icon: 'shopping-bag' },
  { type: 'delivery', text: 'Delivery', icon: 'truck' },
  { type: 'pickup', text: 'Pickup', icon: 'package' },
];

/** Buttons for the three most common document types. */
export function DocumentTypeButtons({ value, onChange }: Props) {
  return (
    <View style={checkoutStyles.wrap}>
      {QUICK.map(({ type, text, icon }) => {
        const on = type === 'cash' ? !isOrderType(value) : value === type;
        return (
          <ChoiceChip
            key={type}
            text={text}
            icon={icon}
            on={on}
            // A GST bill also counts as a counter bill, so a press must not change it to a cash bill.
            onPress={() => !on && onChange(type)}
            style={styles.button}
          />
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  // The longest name gets the most room.
  button: { flexGrow: 1, paddingHorizontal: 8 },
});
