import { StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { LinePicture } from './PackingLineRow';
import type { PickGroup } from './packRules';

/** One kind of pack, with the number needed for all orders together. */
export const PickGroupRow = ({ group: { line, total, left, orders } }: { group: PickGroup }) => (
  <View style={[panel, styles.row, !left && styles.done]}>
    <LinePicture line={line} />
    <View style={styles.texts}>
      <Text numberOfLines={1} style={styles.name}>
        {line.product_name}
      </Text>
      <Text numberOfLines={1} style={styles.pack}>
        {line.quality_name} · {line.weight_label}
      </Text>
      <Text numberOfLines={2} style={styles.orders}>
        {orders.map(({ id, units }) => `#${id}${units > 1 ? ` ×${units}` : ''}`).join('  ·  ')}
      </Text>
    </View>
    <View style={styles.count}>
      <Text style={[styles.total, !left && { color: colors.success }]}>×{total}</Text>
      <Text style={styles.orders}>{left ? `${left} baaki` : 'sab ho gaya'}</Text>
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 12, marginBottom: 10 },
  done: { opacity: 0.55 },
  texts: { flex: 1 },
  name: { ...type.title, color: colors.text },
  pack: { ...type.heading, lineHeight: 21, color: colors.text },
  orders: {
    ...type.figure,
    lineHeight: 18,
    color: colors.textMuted,
  },
  count: { alignItems: 'flex-end' },
  total: { ...type.figureFar, lineHeight: 34, color: colors.text },
});
