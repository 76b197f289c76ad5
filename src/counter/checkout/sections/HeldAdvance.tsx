import { StyleSheet } from 'react-native';
import { Text } from '../../../foundation/kit/Text';
import { rupees } from '../../../foundation/texts/amounts';
import { checkoutStyles } from '../checkoutStyles';
import { ChoiceChip } from '../ChoiceChip';
import { isBooking } from '../schedule';
import type { Checkout } from '../useCheckout';

/** An order that is paid by itself leaves alone what the shop holds of its customer: whoever takes money for it knows so. */
export function HeldAdvance({ checkout: { state, dispatch, money } }: { checkout: Checkout }) {
  const advance = -money.previousDue;
  if (advance <= 0) return null;
  return (
    <>
      <Text style={[checkoutStyles.note, styles.below]}>
        Shop ke paas unka {rupees(advance)} advance hai.
      </Text>
      {advance >= money.billTotal && !isBooking(state) && (
        // On their account the advance pays it, and nobody is asked for money.
        <ChoiceChip
          text="Advance se lena"
          on={false}
          style={styles.below}
          onPress={() => dispatch({ type: 'methodChosen', method: 'udhaar' })}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({ below: { marginTop: 8 } });
