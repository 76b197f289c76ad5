import { StyleSheet, View } from 'react-native';
import { CheckBox } from '../../../foundation/kit/CheckBox';
import { Panel } from '../../../foundation/kit/Panel';
import { Text } from '../../../foundation/kit/Text';
import { rupees } from '../../../foundation/texts/amounts';
import { colors, type } from '../../../foundation/look/tokens';
import { mayKeepSurplus } from '../checkoutMoney';
import { checkoutStyles } from '../checkoutStyles';
import { ChoiceChip } from '../ChoiceChip';
import { MoneyInput } from '../MoneyInput';
import { surplusLines } from '../surplusLines';
import type { Checkout } from '../useCheckout';

const SETTLED = [
  { stays: false, text: 'Wapas dena' },
  { stays: true, text: 'Advance mein rakhna' },
];

/** What the customer really gave, what stays owed, and where the rest goes. */
export function ReceivedCard({ checkout: { state, dispatch, money } }: { checkout: Checkout }) {
  const on = state.paymentReceived;
  // What came to a bank cannot be handed back.
  const above = money.surplus.change + (state.keepsSurplus ? money.surplus.advance : 0);
  return (
    <Panel>
      <View style={checkoutStyles.spread}>
        <CheckBox
          on={on}
          label="Payment Received?"
          onChange={(value) => dispatch({ type: 'typed', field: 'paymentReceived', value })}
        />
        <MoneyInput
          label="Received amount"
          value={state.received}
          onChange={(amount) => dispatch({ type: 'receivedTyped', amount })}
          placeholder={String(Math.round(money.defaultCollected))}
          editable={on}
          style={styles.input}
        />
      </View>
      {surplusLines(money.surplus).map(({ label, amount }) => (
        <View key={label} style={[checkoutStyles.spread, styles.row]}>
          <Text style={checkoutStyles.heading}>{label}</Text>
          <Text style={styles.amount}>{rupees(amount)}</Text>
        </View>
      ))}
      {mayKeepSurplus(state) && above > 0 && (
        <View accessibilityRole="radiogroup" style={[checkoutStyles.wrap, styles.row]}>
          {SETTLED.map(({ stays, text }) => (
            <ChoiceChip
              key={text}
              text={text}
              on={state.keepsSurplus === stays}
              onPress={() => dispatch({ type: 'surplusSettled', stays })}
            />
          ))}
        </View>
      )}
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
  input: { width: 130 },
  row: { marginTop: 10 },
  amount: { ...type.price, color: colors.coInk },
});
