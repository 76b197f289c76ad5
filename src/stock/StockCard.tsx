import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { itemLabel } from '../catalogue/itemLabel';
import { IconButton } from '../foundation/kit/IconButton';
import { SoftButton } from '../foundation/kit/SoftButton';
import { rupees } from '../foundation/texts/amounts';
import { colors, radius } from '../foundation/look/tokens';
import { godownStockLevel } from './godownRows';
import type { GodownStock } from './godowns';
import { GoodsLine } from './GoodsLine';

type Actions = Record<'onCount' | 'onMove' | 'onLabel', (row: GodownStock) => void>;

const BUTTON_SIZE = 46;
const COLORS = { in_stock: colors.successStrong, low_stock: colors.warning, out_of_stock: colors.textMuted };

export const StockCard = memo(function StockCard({
  row,
  onCount,
  onMove,
  onLabel,
}: { row: GodownStock } & Actions) {
  const { category, value, avgCost, unit, qty } = row;
  const name = itemLabel(row);
  const worth = rupees(value) + (avgCost ? `\n(@ ${rupees(avgCost)}/${unit})` : '');
  return (
    <View style={styles.card}>
      <View style={styles.goods}>
        <GoodsLine
          of={row}
          detail={category}
          quantityNote={worth}
          qty={qty}
          unit={unit}
          color={COLORS[godownStockLevel(row)]}
        />
      </View>
      <View style={styles.buttons}>
        <SoftButton
          icon="check-square"
          text="Verify"
          label={`Verify ${name}`}
          style={styles.button}
          onPress={() => onCount(row)}
        />
        <SoftButton
          icon="repeat"
          text="Transfer"
          label={`Transfer ${name}`}
          style={styles.button}
          onPress={() => onMove(row)}
        />
        <IconButton
          icon="printer"
          label={`Print a sticker of ${name}`}
          size={BUTTON_SIZE}
          onPress={() => onLabel(row)}
        />
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  card: {
    flex: 1,
    gap: 10,
    padding: 10,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  goods: { flex: 1, justifyContent: 'center' },
  buttons: { flexDirection: 'row', gap: 10 },
  // The padding leaves room for "Transfer" in large letters.
  button: { flex: 1, minHeight: BUTTON_SIZE, paddingHorizontal: 4, borderRadius: radius.sm },
});
