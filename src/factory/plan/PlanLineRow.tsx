import { StyleSheet, View } from 'react-native';
import { itemLabel } from '../../catalogue/itemLabel';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { useWordRoom } from '../../foundation/look/useWordRoom';
import { ItemName } from '../parts/ItemName';
import { QtyField } from '../parts/QtyField';
import { nonBreakingQuantityText } from '../../foundation/texts/quantity';
import type { PlanLine } from './planScaling';

type Props = {
  line: PlanLine;
  /** The stock of this item, in its unit. */
  have: number;
  onType: (qty: number) => void;
  onFocus: () => void;
  onRemove?: () => void;
};

/** Smaller differences come from rounding and are no shortage. */
const ROUNDING_ERROR = 0.0005;

export function PlanLineRow({ line, have, onType, onFocus, onRemove }: Props) {
  const { unit, is_weight: isWeight, kind, qty } = line;
  const name = (kind === 'rework' ? 'Old ' : '') + itemLabel(line);
  const isShort = kind === 'ingredient' && qty - have > ROUNDING_ERROR;
  const room = useWordRoom();
  return (
    <View style={styles.row}>
      <View style={[styles.words, room]}>
        <ItemName item={line} />
        <Text style={[styles.stock, isShort && styles.short]}>
          Have {nonBreakingQuantityText({ amount: have, unit }, isWeight)}
          {isShort && ` · short ${nonBreakingQuantityText({ amount: qty - have, unit }, isWeight)}`}
        </Text>
      </View>
      <QtyField
        label={name}
        value={qty}
        unit={unit}
        isWeight={isWeight}
        onChange={onType}
        onFocus={onFocus}
      />
      {onRemove && <RemoveButton label={`Remove ${name}`} size={36} iconSize={16} onPress={onRemove} />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 10,
    paddingVertical: 9,
    borderTopWidth: 1,
    borderTopColor: colors.borderLight,
  },
  words: { flex: 1, gap: 1 },
  stock: { ...type.label, color: colors.textMuted },
  short: { color: colors.danger },
});
