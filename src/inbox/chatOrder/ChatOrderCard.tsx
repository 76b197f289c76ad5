import { Pressable, StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import { BUBBLE_WIDTH, chatColors } from '../messages/bubbleLook';
import type { OrderObject, SentOrder } from './parseOrderMessage';

export type OrderAction = 'load_pos' | 'create_bill';

type Props = {
  card: SentOrder;
  /** Without it the buttons are disabled. */
  onAction?: (action: OrderAction, order: OrderObject) => void;
};

/** Customers can send orders with thousands of lines, which would slow down the whole chat. */
const MAX_LINES = 50;

/** An order that the customer put together in the messaging app or on the website. */
export function ChatOrderCard({ card, onAction }: Props) {
  const { number, note, dueDate, lines, total, order } = card;
  const hiddenCount = lines.length - MAX_LINES;
  const action = (text: string, action: OrderAction, isMain = false) => (
    <Pressable
      accessibilityRole="button"
      aria-disabled={!onAction}
      disabled={!onAction}
      needsOffscreenAlphaCompositing
      onPress={() => onAction?.(action, order)}
      style={[styles.button, isMain && styles.main, !onAction && styles.off]}
    >
      <Text numberOfLines={1} style={[styles.buttonText, isMain && styles.mainText]}>
        {text}
      </Text>
    </Pressable>
  );
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <Text numberOfLines={1} style={styles.title}>
          🛍️ WhatsApp Order
        </Text>
        <Text numberOfLines={1} style={styles.number}>
          #{number}
        </Text>
      </View>
      <View style={styles.inside}>
        {!!note && <Text style={styles.note}>"{note}"</Text>}
        {!!dueDate && <Text style={styles.name}>For {dueDate}</Text>}
        {lines.slice(0, MAX_LINES).map(({ name, qty, price, amount }, place) => (
          // oxlint-disable-next-line react/no-array-index-key
          <View key={place} style={styles.line}>
            <View style={styles.words}>
              <Text style={styles.name}>{name}</Text>
              <Text style={styles.price}>{`${qty} × ${rupees(price)}`}</Text>
            </View>
            <Text style={styles.amount}>{rupees(amount)}</Text>
          </View>
        ))}
        {hiddenCount > 0 && <Text style={styles.price}>{`+ ${hiddenCount} more`}</Text>}
        <View style={[styles.line, styles.total]}>
          <Text style={styles.name}>Total</Text>
          <Text style={styles.amount}>{rupees(total)}</Text>
        </View>
        <View style={styles.buttons}>
          {action('🛒 Load into POS', 'load_pos')}
          {action('📦 Create Bill', 'create_bill', true)}
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    width: BUBBLE_WIDTH - 24,
    borderRadius: radius.field,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    paddingHorizontal: 10,
    paddingVertical: 8,
    backgroundColor: colors.whatsappStrong,
  },
  title: { flexShrink: 0, ...type.button, color: colors.white },
  number: {
    flexShrink: 1,
    paddingHorizontal: 7,
    paddingVertical: 1,
    borderRadius: radius.field,
    backgroundColor: colors.glass,
    ...type.badge,
    color: colors.white,
    overflow: 'hidden',
  },
  inside: { gap: 6, padding: 10 },
  note: { ...type.label, fontStyle: 'italic', color: chatColors.faintInk },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  words: { flex: 1 },
  name: { ...type.labelStrong, color: chatColors.ink },
  price: { ...tabularDigits, ...type.label, color: chatColors.faintInk },
  amount: { ...tabularDigits, ...type.button, color: chatColors.ink },
  total: {
    justifyContent: 'space-between',
    paddingTop: 7,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  buttons: { flexDirection: 'row', gap: 8 },
  button: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    height: 36,
    paddingHorizontal: 4,
    borderRadius: radius.field,
    borderWidth: 1,
    borderColor: chatColors.green,
  },
  main: { backgroundColor: colors.whatsappStrong, borderColor: colors.whatsappStrong },
  off: { opacity: 0.45 },
  buttonText: { ...type.tag, color: colors.whatsappStrong },
  mainText: { color: colors.white },
});
