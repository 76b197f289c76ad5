/*
 * Shows a chip that switches the order to a gift and, while it is on, the fields for the receiver
 * and a message. The values live in the checkout state: each edit is dispatched and comes back
 * through the props, so nothing is kept here.
 */
import { StyleSheet, View } from 'react-native';
import { Field } from '../../../foundation/kit/Field';
import { SideBySide } from '../../../foundation/kit/SideBySide';
import { Text } from '../../../foundation/kit/Text';
import { readIndianMobile } from '../../../foundation/texts/typedInput';
import { checkoutStyles } from '../checkoutStyles';
import { ChoiceChip } from '../ChoiceChip';
import type { Checkout } from '../useCheckout';

/**
 * Counted in code points, because the text is spread into an array before the cut. A plain slice
 * of the string could split an emoji into half a surrogate pair. A pasted text of 305 code points
 * loses its last 5.
 */
const MAX_MESSAGE_LENGTH = 300;

/** For an order that one person pays and another receives. */
export function GiftFields({ checkout: { state, dispatch } }: { checkout: Checkout }) {
  // Switching the gift off hides the fields but dispatches nothing to empty them, so code that
  // reads them should look at this flag too.
  const { gift } = state;
  return (
    <View style={{ gap: 10 }}>
      <ChoiceChip
        text="Kisi aur ko bhejna hai (gift)"
        icon="gift"
        on={gift}
        onPress={() => dispatch({ type: 'giftChosen', gift: !gift })}
        style={styles.chip}
      />
      {gift && (
        <>
          <SideBySide>
            <Field
              label="Receiver Name"
              value={state.receiverName}
              onChange={(value) => dispatch({ type: 'typed', field: 'receiverName', value })}
              placeholder="Naam"
            />
            <Field
              label="Receiver Mobile"
              value={state.receiverMobile}
              reads={readIndianMobile}
              onChange={(value) => dispatch({ type: 'typed', field: 'receiverMobile', value })}
              placeholder="10 digit"
            />
          </SideBySide>
          <Field
            label="Gift Message (optional)"
            value={state.giftMessage}
            onChange={(text) =>
              dispatch({
                type: 'typed',
                field: 'giftMessage',
                value: [...text].slice(0, MAX_MESSAGE_LENGTH).join(''),
              })
            }
            placeholder="Happy Birthday!"
            multiline
          />
          <Text style={checkoutStyles.note}>Sender abhi pay karega (cash/UPI) — receiver se COD nahi.</Text>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  chip: { alignSelf: 'flex-start' },
});
