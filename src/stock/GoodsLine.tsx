import { StyleSheet, View } from 'react-native';
import { ProductPicture } from '../catalogue/ProductPicture';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import { useWordRoom } from '../foundation/look/useWordRoom';
import { plainQty } from './godownRows';

type Props = {
  of: { product_name: string; quality_name: string; picture: string };
  /** Shown after the grade. */
  detail?: string;
  /** Shown above the quantity. An item with a title is not in a list, so there is room for its whole name. */
  title?: string;
  /** Shown below the quantity. */
  quantityNote?: string;
  qty: number;
  unit: string;
  color?: string;
};

/** A grade of a product with its picture and quantity. */
export function GoodsLine({ of, detail, title, quantityNote, qty, unit, color = colors.text }: Props) {
  const room = useWordRoom();
  return (
    <View style={styles.line}>
      <ProductPicture of={{ image_url: of.picture }} fallback="📦" size={44} />
      <View style={[styles.words, room]}>
        <Text numberOfLines={title ? undefined : 2} style={styles.name}>
          {of.product_name}
        </Text>
        {/* If two grades have the same long product name, only this line tells them apart. */}
        <Text numberOfLines={1} style={styles.detail}>
          <Text style={styles.grade}>{of.quality_name}</Text>
          {[of.quality_name && detail && ' · ', detail]}
        </Text>
      </View>
      <View style={styles.amount}>
        {!!title && <Text style={[styles.detail, styles.worth]}>{title}</Text>}
        <Text style={[styles.qty, { color }]}>
          {plainQty(qty)} <Text style={styles.unit}>{unit}</Text>
        </Text>
        {!!quantityNote && <Text style={[styles.detail, styles.worth]}>{quantityNote}</Text>}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: 12,
  },
  words: { flex: 1, gap: 1 },
  name: { ...type.heading, color: colors.text },
  detail: { ...type.label, color: colors.textMuted },
  grade: { ...type.strong, color: colors.textSecondary },
  amount: { maxWidth: '45%' },
  qty: {
    ...type.total,
    lineHeight: 24,
    textAlign: 'right',
  },
  worth: { textAlign: 'right' },
  unit: type.labelStrong,
});
