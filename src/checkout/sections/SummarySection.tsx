import { StyleSheet, View } from 'react-native';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/labels';
import { colors, evenDigits, fonts } from '../../foundation/tokens';
import { checkoutStyles } from '../checkoutStyles';
import { isOrderType } from '../documentTypes';
import type { Checkout } from '../useCheckout';

function Row({ label, amount, color }: { label: string; amount: string; color?: string }) {
  return (
    <View style={[checkoutStyles.spread, styles.row]}>
      <Text style={styles.label}>{label}</Text>
      <Text style={[styles.amount, color !== undefined && { color }]}>{amount}</Text>
    </View>
  );
}

export function SummarySection({ checkout: { state, money } }: { checkout: Checkout }) {
  const hasDue = money.previousDue > 0 && !isOrderType(state.documentType);
  const percent = state.discountMode === 'percent' && state.discount ? ` (${state.discount}%)` : '';
  return (
    <Panel title="Order Summary">
      <Row label="Subtotal" amount={rupees(money.subtotal)} />
      {money.billDiscount > 0 && (
        <Row
          label={`Discount${percent}`}
          amount={`- ${rupees(money.billDiscount)}`}
          color={colors.coGreenStrong}
        />
      )}
      {money.packaging > 0 && <Row label="Packaging" amount={`+ ${rupees(money.packaging)}`} />}
      {money.deliveryCharge > 0 && <Row label="Delivery" amount={rupees(money.deliveryCharge)} />}
      {money.roundOff !== 0 && (
        <Row
          label="Round Off"
          amount={`${money.roundOff > 0 ? '+' : '-'} ${rupees(Math.abs(money.roundOff))}`}
          color={money.roundOff > 0 ? colors.coDue : colors.coGreenStrong}
        />
      )}
      <Row label="This Bill" amount={rupees(money.billTotal)} />
      {hasDue && <Row label="Previous Due" amount={rupees(money.previousDue)} color={colors.coDue} />}
      <View style={styles.divider} />
      <View style={checkoutStyles.spread}>
        <Text style={styles.total}>{hasDue ? 'Total Due' : 'Total'}</Text>
        <Text style={checkoutStyles.money}>{rupees(money.toCollect)}</Text>
      </View>
      {hasDue && (
        <Text style={[checkoutStyles.note, { marginTop: 6 }]}>
          Bill sirf is sale ka banega; zyada mila to pichla baaki kam hoga.
        </Text>
      )}
    </Panel>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 28 },
  label: { fontFamily: fonts.bodyMedium, fontSize: 13.5, color: colors.coMuted },
  amount: { ...evenDigits, fontFamily: fonts.display, fontSize: 14.5, color: colors.coInk },
  divider: { height: 1, marginVertical: 10, backgroundColor: colors.border },
  total: { fontFamily: fonts.bodyBold, fontSize: 15, color: colors.coInk },
});
