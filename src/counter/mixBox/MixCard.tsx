import { memo } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { rupees } from '../../foundation/texts/amounts';
import type { MixOption } from '../../foundation/records/saleRecords';
import { isTablet } from '../../foundation/look/tablet';
import { colors, radius, type } from '../../foundation/look/tokens';
import { PulsingView } from '../../platform/AnimatedView';
import { Photo } from '../../platform/Photo';

type Props = {
  option: MixOption;
  width: number;
  /** Pieces of this sweet in the box. */
  count: number;
  onAdd: (option: MixOption) => void;
  onMinus: (key: string, change: -1) => void;
};

function MixCardBase({ option, width, count, onAdd, onMinus }: Props) {
  const { name, product, kind, piecePrice } = option;
  const screen = useWindowDimensions();

  return (
    <PulsingView count={count} style={[styles.card, { width }, count > 0 && styles.cardOn]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Add one ${name}`}
        aria-valuetext={count > 0 ? `${count} in the box` : undefined}
        onPress={() => onAdd(option)}
      >
        {/* With large letters there are two wide cards in a row, which would leave no room for a second row. */}
        <View style={[styles.picture, { height: Math.min(width - 3, screen.width / 3) }]}>
          {product.image_url ? (
            <Photo url={product.image_url} />
          ) : (
            <Icon name="image" size={24} color={colors.textFaint} />
          )}
          {kind === 'no_sugar' && <Text style={styles.tag}>No Sugar</Text>}
          {count > 0 && (
            <View style={styles.badge}>
              <Text style={styles.count}>{count}</Text>
            </View>
          )}
        </View>
        <View style={styles.texts}>
          <Text numberOfLines={2} style={[styles.name, { height: NAME_H * screen.fontScale }]}>
            {name}
          </Text>
          <View style={styles.priceRow}>
            <TightText numberOfLines={1} style={styles.price}>
              {rupees(piecePrice)}/pc
            </TightText>
            {count === 0 && <Icon name="plus" size={17} color={colors.primary} />}
          </View>
        </View>
      </Pressable>
      {count > 0 && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`One less ${name}`}
          hitSlop={6}
          onPress={() => onMinus(option.key, -1)}
          style={({ pressed }) => [styles.minus, pressed && { opacity: 0.6 }]}
        >
          <Icon name="minus" size={17} color={colors.primary} />
        </Pressable>
      )}
    </PulsingView>
  );
}

/** A sweet that can be added to the box. Each tap adds a piece. */
export const MixCard = memo(MixCardBase);

/** Height of two lines. */
const NAME_H = isTablet ? 42 : 34;

const styles = StyleSheet.create({
  card: {
    borderRadius: radius.sm,
    borderWidth: 1.5,
    borderColor: colors.border,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  cardOn: { borderColor: colors.primary },
  picture: { alignItems: 'center', justifyContent: 'center', backgroundColor: colors.surfaceMuted },
  tag: {
    position: 'absolute',
    left: 5,
    bottom: 5,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: radius.xs,
    overflow: 'hidden',
    backgroundColor: colors.success,
    ...type.mark,
    color: colors.white,
  },
  texts: { paddingBottom: 10, paddingHorizontal: 8, paddingTop: 6 },
  name: { ...type.tag, color: colors.text },
  priceRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  price: { ...type.amount, lineHeight: 22, color: colors.text },
  badge: {
    position: 'absolute',
    top: 6,
    right: 6,
    minWidth: 28,
    height: 28,
    paddingHorizontal: 7,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  count: { ...type.amount, color: colors.white },
  // Far from the plus, because a second tap there would otherwise remove the sweet that the first one has added.
  minus: {
    position: 'absolute',
    left: 6,
    top: 6,
    width: 36,
    height: 28,
    borderRadius: radius.field,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primaryGround,
  },
});
