import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ignoreStrayTaps } from '../../foundation/kit/strayTaps';
import { FitText } from '../../foundation/kit/FitText';
import { Icon } from '../../foundation/kit/Icon';
import { Modal } from '../../foundation/kit/Modal';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { openWhatsApp } from '../../foundation/links/outsideLinks';
import type { CartLine, SaleResult } from '../../foundation/records/saleRecords';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { AnimatedView } from '../../platform/AnimatedView';
import { ActionBtn, PrintButton } from './ReceiptActions';
import { isPaidOnHandover, isSaleQueued, paymentLine, saleBalanceDue, saleShareText } from './receiptTexts';
import { BOUNCE_EASING, SaleTick } from './SaleTick';
import { surplusLines } from './surplusLines';

type Props = {
  visible: boolean;
  result: SaleResult | null;
  items: CartLine[];
  /** Called however the card is closed, to go on with the next bill. */
  onCloseAndNext: () => void;
};

/** Shown after every sale, with its total and payment and with buttons to print and share it. */
export function BillReceiptModal({ visible, result, items, onCloseAndNext }: Props) {
  return (
    <Modal
      visible={visible && result !== null}
      transparent
      animationType="fade"
      onRequestClose={onCloseAndNext}
    >
      <View style={styles.veil}>
        <Backdrop onPress={onCloseAndNext} />
        {result && (
          <SuccessCard
            result={result}
            itemCount={items.length || result.items_count}
            onNext={onCloseAndNext}
          />
        )}
      </View>
    </Modal>
  );
}

/**
 * For the first second a tap beside the card does not close it: it may be the second tap of a double tap on
 * Save.
 */
const DOUBLE_TAP_MS = 1000;

function Backdrop({ onPress }: { onPress: () => void }) {
  const [shownAt] = useState(() => performance.now());
  return (
    <Pressable
      aria-hidden
      focusable={false}
      onPress={() => performance.now() - shownAt > DOUBLE_TAP_MS && onPress()}
      style={StyleSheet.absoluteFill}
    />
  );
}

function SuccessCard({
  result,
  itemCount,
  onNext,
}: {
  result: SaleResult;
  itemCount: number;
  onNext: () => void;
}) {
  const items = itemCount ? `  ·  ${itemCount} ${itemCount === 1 ? 'item' : 'items'}` : '';
  return (
    <AnimatedView accessibilityViewIsModal style={[styles.card, BOUNCE_IN]}>
      <SaleTick />
      <Text accessibilityRole="header" style={styles.title}>
        {result.is_order ? 'Order Saved' : 'Bill Saved'}
      </Text>
      <Text numberOfLines={1} style={styles.muted}>
        {result.bill_no}
        {items}
      </Text>
      <View style={styles.sum}>
        <FitText text={rupees(result.total_amount)} size={42} style={styles.amount} />
      </View>
      <Text
        style={[
          styles.payment,
          !isPaidOnHandover(result) && saleBalanceDue(result) > 0.5 && { color: colors.coDue },
        ]}
      >
        {paymentLine(result)}
      </Text>
      {surplusLines(result.surplus).map(({ label, amount }) => (
        <Text key={label} style={styles.surplus}>
          {label} · {rupees(amount)}
        </Text>
      ))}
      {result.customer_mobile !== '' && (
        <View style={styles.customer}>
          <Text numberOfLines={1} style={[styles.muted, { flexShrink: 1 }]}>
            {result.customer_name}
          </Text>
          <Text numberOfLines={1} style={[styles.muted, { flexShrink: 0 }]}>
            · {result.customer_mobile}
          </Text>
        </View>
      )}
      {isSaleQueued(result) && (
        <View style={styles.offline}>
          <Icon name="wifi-off" size={15} color={colors.warning} />
          <Text style={styles.offlineText}>Phone pe save hai — internet aate hi sync hoga</Text>
        </View>
      )}
      {!!result.order_note && <Text style={styles.note}>{result.order_note}</Text>}
      <View style={styles.actions}>
        <PrintButton sale={result} />
        <ActionBtn
          label={result.tracking_url ? 'Track link' : 'WhatsApp'}
          icon={result.tracking_url ? 'map-pin' : 'whatsapp'}
          iconSet={result.tracking_url ? 'feather' : 'fa5'}
          iconColor={result.tracking_url ? undefined : colors.whatsapp}
          onPress={() => {
            haptics.light();
            void openWhatsApp(result.customer_mobile, saleShareText(result));
          }}
        />
      </View>
      <Pressable accessibilityRole="button" onPress={ignoreStrayTaps(onNext)} style={styles.next}>
        <Text style={styles.nextText}>Next Bill</Text>
        <Icon name="arrow-right" size={18} color={colors.white} />
      </Pressable>
    </AnimatedView>
  );
}

const BOUNCE_IN = {
  animationName: { from: { opacity: 0, transform: [{ scale: 0.88 }] } },
  animationDuration: 320,
  animationTimingFunction: BOUNCE_EASING,
};

const styles = StyleSheet.create({
  veil: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 20,
    backgroundColor: colors.backdropStrong,
  },
  card: {
    width: '100%',
    maxWidth: 440,
    alignItems: 'center',
    gap: 6,
    padding: 22,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  title: { marginTop: 8, ...type.titleLarge, color: colors.text },
  muted: { ...type.textSmall, color: colors.textMuted },
  sum: { alignSelf: 'stretch' },
  amount: { textAlign: 'center', ...type.strongFigure, color: colors.text },
  payment: { ...type.heading, color: colors.coGreenStrong, textAlign: 'center' },
  surplus: { ...tabularDigits, ...type.heading, color: colors.text, textAlign: 'center' },
  offline: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    marginTop: 6,
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: radius.sm,
    backgroundColor: colors.warningSoft,
  },
  offlineText: { flexShrink: 1, ...type.tag, color: colors.warningInk },
  note: { marginTop: 4, ...type.textSmall, color: colors.textSecondary, textAlign: 'center' },
  customer: { flexDirection: 'row', gap: 4, maxWidth: '100%' },
  actions: { flexDirection: 'row', gap: 10, alignSelf: 'stretch', marginTop: 14 },
  next: {
    alignSelf: 'stretch',
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    marginTop: 4,
    borderRadius: radius.md,
    backgroundColor: colors.coGreenStrong,
  },
  nextText: { ...type.title, color: colors.white },
});
