import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ROSE } from '../../foundation/kit/kitColors';
import { Panel } from '../../foundation/kit/Panel';
import { SumRow } from '../../foundation/kit/SumRow';
import { Text } from '../../foundation/kit/Text';
import { roundPaise } from '../../foundation/texts/numbers';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { amountPaidInAdvance, isPaid, leftToPay, paymentLabel, paymentText } from '../orderFacts';
import { gradeAndPackText, type OrderItem } from '../../foundation/records/orderRecords';
import type { OrderDetail, OrderEdit, OrderRefund } from '../ordersClient';
import { detailStyles } from './detailStyles';
import { exactRupees } from './exactRupees';
import { canMarkOutOfStock, isProductLine } from './outOfStock';
import { OutOfStockSheet } from './OutOfStockSheet';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = { detail: OrderDetail; onChanged: () => Promise<void> };

/** The order's items and total, what was removed as out of stock, and its refunds. */
export function ItemsCard({ detail: { order, items, edits, refunds }, onChanged }: Props) {
  const [askedLine, setAskedLine] = useState<Pick<OrderItem, 'id' | 'quantity'> | null>(null);
  // Close the sheet once the line's quantity has changed, even if no response arrived, because a second try would
  // also remove the packs that are left.
  const missingLine =
    askedLine && items.find(({ id, quantity }) => id === askedLine.id && quantity === askedLine.quantity);
  const removed = edits.filter(({ kind }) => kind === 'out_of_stock').flatMap((edit) => edit.items);
  const label = paymentLabel(order);
  const advance = isPaid(order) ? 0 : amountPaidInAdvance(order);
  // The record has no field for packing charges and rounding, so calculate them from the total.
  const { subtotal, delivery_charge, discount, total_amount } = order;
  const extraCharges = subtotal ? roundPaise(total_amount - subtotal - delivery_charge + discount) : 0;
  const openOutOfStock = (line: OrderItem) => {
    haptics.selection();
    setAskedLine(line);
  };

  return (
    <Panel
      title={`Order Items (${items.length})`}
      aside={
        <Text style={[detailStyles.tag, isPaid(order) ? detailStyles.good : detailStyles.open]}>
          {label === 'PREPAID'
            ? `PAID ONLINE (${order.payment_mode})`
            : label === 'COD'
              ? 'COD (COLLECT CASH)'
              : paymentText(order)}
        </Text>
      }
    >
      {items.map((line) => (
        <Line
          key={line.id}
          line={line}
          onMissing={canMarkOutOfStock(order) && isProductLine(line) ? openOutOfStock : undefined}
        />
      ))}
      <SumRow label="Subtotal" value={exactRupees(order.subtotal || order.total_amount)} />
      {order.delivery_charge > 0 && (
        <SumRow label="Delivery Charge" value={`+${exactRupees(order.delivery_charge)}`} />
      )}
      {order.discount > 0 && (
        <SumRow label="Discount" value={`-${exactRupees(order.discount)}`} tone={colors.success} />
      )}
      {extraCharges > 0 && <SumRow label="Packing & Round Off" value={`+${exactRupees(extraCharges)}`} />}
      <SumRow isLast label="Grand Total" value={exactRupees(order.total_amount)} tone={colors.primary} />
      {advance > 0 && (
        <>
          <SumRow label="Advance" value={`-${exactRupees(advance)}`} tone={colors.success} />
          <SumRow label="Due" value={exactRupees(leftToPay(order))} />
        </>
      )}
      {removed.length > 0 && <Removed items={removed} />}
      {refunds.map((refund) => (
        <Refund key={refund.id} refund={refund} />
      ))}
      {missingLine && (
        <OutOfStockSheet
          order={order}
          lines={items}
          line={missingLine}
          onClose={() => setAskedLine(null)}
          onChanged={onChanged}
        />
      )}
    </Panel>
  );
}

const Line = ({ line, onMissing }: { line: OrderItem; onMissing?: (line: OrderItem) => void }) => (
  <View style={styles.line}>
    <View style={styles.what}>
      <Text style={detailStyles.strong}>{line.product_name}</Text>
      <Text style={detailStyles.text}>{gradeAndPackText(line)}</Text>
      {/* The bag may have been packed before this item was added. */}
      {line.is_new_addition && <Text style={[detailStyles.tag, detailStyles.open]}>ADDED LATER</Text>}
      {onMissing && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Not in stock? ${line.product_name}`}
          hitSlop={{ left: 8, right: 24 }}
          onPress={() => onMissing(line)}
          style={({ pressed }) => [styles.missing, pressed && { opacity: 0.6 }]}
        >
          <Text style={styles.missingText}>Not in stock?</Text>
        </Pressable>
      )}
    </View>
    <View style={styles.price}>
      <Text style={detailStyles.text}>
        ₹{line.price_per_unit} × {line.quantity}
      </Text>
      <Text style={detailStyles.money}>{exactRupees(line.subtotal)}</Text>
    </View>
  </View>
);

const Removed = ({ items }: { items: OrderEdit['items'] }) => (
  <View style={styles.removed}>
    <Text style={styles.removedTitle}>Removed · Out of Stock</Text>
    {items.map(({ product_name, quality_name, weight_label, quantity, removed_qty, amount }, nth) => (
      // The same item can be removed in two steps, so its id is not unique. New entries are only added at the end.
      // oxlint-disable-next-line react/no-array-index-key
      <View key={nth} style={detailStyles.row}>
        <Text numberOfLines={1} style={[detailStyles.caption, styles.struck]}>
          {joinWithDots(product_name, quality_name, weight_label)}
          {removed_qty < quantity && ` (${removed_qty} of ${quantity})`}
        </Text>
        <Text style={detailStyles.caption}>−{exactRupees(amount)}</Text>
      </View>
    ))}
  </View>
);

const REFUNDS: Record<OrderRefund['status'], { word: string; color: string }> = lookupTable({
  requested: { word: 'Waiting for Owner', color: colors.warning },
  processing: { word: 'Processing', color: colors.warning },
  refunded: { word: 'Refunded', color: colors.success },
  rejected: { word: 'Rejected', color: colors.textMuted },
  failed: { word: 'Failed', color: colors.textMuted },
});

function Refund({ refund: { amount, status } }: { refund: OrderRefund }) {
  const { word, color } = REFUNDS[status] ?? { word: status, color: colors.textMuted };
  return <SumRow label={`Refund ${exactRupees(amount)}`} value={word} tone={color} />;
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    gap: 12,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  what: { flex: 1, alignItems: 'flex-start' },
  price: { alignItems: 'flex-end', gap: 2 },
  missing: { alignSelf: 'flex-start', minHeight: 40, justifyContent: 'center' },
  missingText: { ...type.labelStrong, color: ROSE },
  removed: {
    marginTop: 12,
    padding: 12,
    gap: 6,
    borderRadius: radius.sm,
    backgroundColor: colors.dangerPale,
  },
  removedTitle: { ...type.button, color: ROSE },
  struck: { flex: 1, textDecorationLine: 'line-through' },
});
