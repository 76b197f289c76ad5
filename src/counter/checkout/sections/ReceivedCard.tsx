import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { CheckBox } from '../../../foundation/kit/CheckBox';
import { Panel } from '../../../foundation/kit/Panel';
import { Text } from '../../../foundation/kit/Text';
import { rupees } from '../../../foundation/texts/amounts';
import { colors, type } from '../../../foundation/look/tokens';
import { mayKeepSurplus } from '../checkoutMoney';
import { WAYS_TO_PAY } from '../waysToPay';
import { isOrderType } from '../documentTypes';
import { checkoutStyles } from '../checkoutStyles';
import { ChoiceChip } from '../ChoiceChip';
import { MoneyInput } from '../MoneyInput';
import { surplusLines } from '../surplusLines';
import type { Checkout } from '../useCheckout';

/** The received amount, what remains due, and what happens with a surplus. */
export function ReceivedCard({ checkout: { state, dispatch, money } }: { checkout: Checkout }) {
  const { fontScale } = useWindowDimensions();
  const on = state.paymentReceived;
  const { isThisBillOnly } = state;
  const hasEarlier = money.previousDue !== 0 && !isOrderType(state.documentType);
  return (
    <Panel>
      <View style={[checkoutStyles.spread, fontScale > 1 && styles.wrapping]}>
        <CheckBox
          on={on}
          label="Payment Received?"
          onChange={(value) => dispatch({ type: 'typed', field: 'paymentReceived', value })}
        />
        <MoneyInput
          label="Received amount"
          value={state.received}
          onChange={(value) => dispatch({ type: 'typed', field: 'received', value })}
          placeholder={String(Math.round(money.defaultCollected))}
          editable={on}
          style={styles.input}
        />
      </View>
      {hasEarlier && WAYS_TO_PAY[state.method].collects !== 'nothing' && (
        <ChoiceChip
          text={`Sirf ye bill · ${rupees(money.billTotal)}`}
          on={isThisBillOnly}
          onPress={() => dispatch({ type: 'typed', field: 'isThisBillOnly', value: !isThisBillOnly })}
          style={styles.row}
        />
      )}
      {surplusLines(money.surplus, mayKeepSurplus(state)).map(({ label, amount }) => (
        <View key={label} style={[checkoutStyles.spread, styles.row]}>
          <Text style={checkoutStyles.heading}>{label}</Text>
          <Text style={styles.amount}>{rupees(amount)}</Text>
        </View>
      ))}
      <View style={[checkoutStyles.spread, styles.row]}>
        <Text style={checkoutStyles.label}>Balance / Due (Udhaar):</Text>
        <Text style={[styles.amount, { color: money.balance ? colors.coDue : colors.coMuted }]}>
          {rupees(money.balance)}
        </Text>
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  wrapping: { flexWrap: 'wrap' },
  input: { width: 130 },
  row: { marginTop: 10 },
  amount: { ...type.price, color: colors.coInk },
});
