/*
 * Turns the delivery rules of an order into a short status text, one line per fact, and colours it
 * as refused when the rules are not ok. It holds no state, so the text follows the rules passed
 * in.
 */
import { StyleSheet } from 'react-native';
import { SHOP_CITY } from '../../../foundation/config';
import { Text } from '../../../foundation/kit/Text';
import { num } from '../../../foundation/texts/numbers';
import { joinWithDots } from '../../../foundation/texts/text';
import { colors } from '../../../foundation/look/tokens';
import type { OrderRules } from '../../../places/orderRules';
import { checkoutStyles } from '../checkoutStyles';
import { isCourierLane } from './placeEntries';

/** Says how the order will be delivered, which the back office decides, or why it cannot be. */
function laneText(rules: OrderRules): string {
  // The order of the cases matters: a refusal wins over any lane, and the rider text is what
  // remains when neither a courier nor a pincode question applies.
  if (!rules.ok) return `⚠️ ${rules.error || 'Is address pe delivery nahi ho paati'}`;
  if (isCourierLane(rules)) {
    const { courier, shippingFee = 0 } = rules;
    const arrival = courier ? ` · ~${courier.etaDays} din (${courier.eddLabel})` : '';
    return `📦 Delhivery · shipping ₹${shippingFee}${arrival} — prepaid`;
  }
  if (rules.needsPincode) return `📦 ${SHOP_CITY} ke bahar — courier ke liye address mein pincode likhiye`;
  const { deliveryCharge = 0, distanceKm, unverified } = rules;
  // Parts that are false drop out. A distance of 3.24 with a charge of 30 gives "3.2 km" and
  // "delivery ₹30"; a charge of 0 reads "free".
  return joinWithDots(
    '🛵 Apna rider',
    !!distanceKm && `${num(distanceKm).toFixed(1)} km`,
    `delivery ${deliveryCharge > 0 ? `₹${deliveryCharge}` : 'free'}`,
    unverified && 'pin nahi',
  );
}

export function DeliveryRulesStrip({ rules }: { rules: OrderRules }) {
  const { ok, allowedPayments, codBlockedReason, mustSchedule, shopOpen } = rules;
  // A missing allowedPayments counts as COD not allowed, yet the line still needs a reason to
  // appear. False entries are filtered out before joining, which avoids blank lines.
  const lines = [
    laneText(rules),
    ok && !allowedPayments?.includes('COD') && codBlockedReason,
    ok && mustSchedule && !shopOpen && 'Shop band — kal ka slot',
  ];
  return (
    <Text accessibilityLiveRegion="polite" style={[checkoutStyles.strip, !ok && styles.refused]}>
      {lines.filter(Boolean).join('\n')}
    </Text>
  );
}

const styles = StyleSheet.create({ refused: { color: colors.danger, backgroundColor: colors.dangerPale } });
