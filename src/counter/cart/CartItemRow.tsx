import { memo } from 'react';
import { Pressable, useWindowDimensions, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { Icon } from '../../foundation/kit/Icon';
import { Stepper } from '../../foundation/kit/Stepper';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { lineQuantityText, rateText, rupees } from '../../foundation/texts/amounts';
import { roundPaise } from '../../foundation/texts/numbers';
import type { CartLine } from '../../foundation/records/saleRecords';
import { joinWithDots } from '../../foundation/texts/text';
import { chargedRate } from '../../catalogue/pricing';
import { cartRowStyles as styles } from './cartRowStyles';
import { posActions } from './cartStore';

/** Names of grades that say nothing and are not shown. */
const PLAIN_GRADE = /^(regular|default|standard)$/i;

/** Whether the salesman has changed the rate. Compares both rates rounded, as they are shown. */
export const isRateChanged = (line: CartLine): boolean =>
  roundPaise(chargedRate(line)) !== roundPaise(line.rate_per_kg);

const gradeOf = ({ quality_name }: CartLine): string => (PLAIN_GRADE.test(quality_name) ? '' : quality_name);

export const describeCartLine = (line: CartLine): string =>
  joinWithDots(
    gradeOf(line),
    lineQuantityText(line),
    rateText(line, chargedRate(line)) + (isRateChanged(line) ? ' ✎' : ''),
  );

/** On a narrower screen, the picture would leave too little room for the name. */
const LEAST_WIDTH_WITH_PICTURE = 340;

type Props = { item: CartLine; onEdit: (item: CartLine) => void };

/**
 * A cart line that is not part of a mix box. A tap opens its edit sheet; the stepper changes the quantity
 * directly.
 */
export const CartItemRow = memo(function CartItemRow({ item, onEdit }: Props) {
  const { width } = useWindowDimensions();
  return (
    <View style={styles.row}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${item.product_name}, ${describeCartLine(item)}, ${rupees(item.amount)}. Change`}
        onPress={() => onEdit(item)}
        style={({ pressed }) => [styles.main, pressed && { opacity: 0.7 }]}
      >
        {width >= LEAST_WIDTH_WITH_PICTURE && <ProductPicture of={item} fallback="🛒" size={40} />}
        <View style={styles.texts}>
          <View style={styles.line}>
            <TightText numberOfLines={2} style={styles.name}>
              {item.product_name}
            </TightText>
            <TightText style={styles.amount}>{rupees(item.amount)}</TightText>
          </View>
          <View style={styles.line}>
            <Text numberOfLines={3} style={styles.sub}>
              {describeCartLine(item)}
            </Text>
            <Icon name="chevron-right" size={14} style={styles.chevron} />
          </View>
        </View>
      </Pressable>
      <Stepper
        value={item.qty}
        what={item.product_name}
        removes={item.qty <= 1}
        onStep={(delta) => posActions.adjustQty(item.line_id, delta)}
      />
    </View>
  );
});
