import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ItemName } from '../factory/ItemName';
import { Text } from '../foundation/kit/Text';
import { colors, evenDigits, fonts } from '../foundation/tokens';
import { ProductPicture } from '../pos/ProductPicture';
import { plainQty } from './godownRows';

type Props = {
  of: { product_name: string; quality_name: string; picture: string };
  /** Stands below the name. */
  detail?: string;
  qty: number;
  unit: string;
  color?: string;
  children?: ReactNode;
};

/** One grade with its picture and how much there is of it. */
export const GoodsLine = ({ of, detail, qty, unit, color = colors.text, children }: Props) => (
  <View style={styles.line}>
    <ProductPicture of={{ image_url: of.picture }} fallback="📦" size={44} />
    <View style={styles.words}>
      <ItemName item={of} style={styles.name} />
      {!!detail && (
        <Text numberOfLines={1} style={styles.detail}>
          {detail}
        </Text>
      )}
      {children}
    </View>
    <Text style={[styles.qty, { color }]}>
      {plainQty(qty)} <Text style={styles.unit}>{unit}</Text>
    </Text>
  </View>
);

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 1 },
  name: { fontSize: 15, lineHeight: 20 },
  detail: { fontFamily: fonts.bodyMedium, fontSize: 12.5, lineHeight: 17, color: colors.textMuted },
  qty: { ...evenDigits, maxWidth: '40%', fontFamily: fonts.displayBold, fontSize: 19, textAlign: 'right' },
  unit: { fontFamily: fonts.bodySemi, fontSize: 13 },
});
