import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/labels';
import { colors, evenDigits, fonts } from '../../foundation/tokens';
import { checkoutStyles } from '../checkoutStyles';
import { MoneyInput } from '../MoneyInput';
import { surplusLines } from '../surplusLines';
import type { Checkout } from '../useCheckout';

/** What the customer really gave, what stays owed, and where the rest goes. */
export function ReceivedCard({ checkout: { state, dispatch, money } }: { checkout: Checkout }) {
  const on = state.paymentReceived;
  return (
    <Panel>
      <View style={checkoutStyles.spread}>
        <Pressable
          accessibilityRole="checkbox"
          aria-checked={on}
          onPress={() => dispatch({ type: 'typed', field: 'paymentReceived', value: !on })}
          style={[checkoutStyles.row, styles.tick]}
        >
          <View style={[styles.box, on && styles.boxOn]}>
            {on && <Icon name="check" size={15} color="#FFFFFF" />}
          </View>
          <Text style={checkoutStyles.heading}>Payment Received?</Text>
        </Pressable>
        <MoneyInput
          label="Received amount"
          value={state.received}
          onChange={(value) => dispatch({ type: 'typed', field: 'received', value })}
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
  tick: { minHeight: 44, flexShrink: 1 },
  box: {
    width: 24,
    height: 24,
    borderRadius: 7,
    borderWidth: 2,
    borderColor: colors.textFaint,
    alignItems: 'center',
    justifyContent: 'center',
  },
  boxOn: { backgroundColor: colors.coGreenStrong, borderColor: colors.coGreenStrong },
  input: { width: 130 },
  row: { marginTop: 10 },
  amount: { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 17, color: colors.coInk },
});
