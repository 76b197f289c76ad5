import { memo } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { ProductPicture } from '../catalogue/ProductPicture';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import { isTablet, TIGHT_FONT_SCALE } from '../foundation/look/tablet';
import { colors, radius, tabularDigits, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import type { ProductCardRights } from './productCardRights';
import { barcodeButtonText, productCardPrices, stockLevel } from './cardRules';
import type { ProductRecord } from './productRecords';
import { productStyles as looks } from './productStyles';

export type ProductCardActions = {
  onOpen: (product: ProductRecord) => void;
  onEdit: (product: ProductRecord) => void;
  onCodes: (product: ProductRecord) => void;
};

type Props = ProductCardRights & ProductCardActions & { product: ProductRecord };

const PICTURE_SIZE = 68;
const CHIP_HEIGHT = isTablet ? 30 : 26;
const SHOWN_GRADES = 3;

/** A product in the list, with its prices, stock and barcodes. */
export const ProductBookCard = memo(function ProductBookCard({
  product,
  isOwner,
  seesCosts,
  onOpen,
  onEdit,
  onCodes,
}: Props) {
  const { name, category_name, qualities } = product;
  const { fontScale } = useWindowDimensions();
  const shownGrades = fontScale > TIGHT_FONT_SCALE ? SHOWN_GRADES - 1 : SHOWN_GRADES;
  const { rate, cost, margin, piece } = productCardPrices(product);
  const stock = stockLevel(product);
  const codes = barcodeButtonText(product);
  const single = piece > 0 && <Text style={styles.piece}>1 pc: {rupees(piece)}</Text>;
  return (
    <View style={[styles.card, !product.status && looks.cardInactive]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${name}, ${rupees(rate)}, ${stock.text}`}
        onPress={() => onOpen(product)}
        style={({ pressed }) => [StyleSheet.absoluteFill, pressed && styles.pressed]}
      />
      <View style={styles.head}>
        <View style={styles.passesTaps}>
          <ProductPicture of={{ image_url: product.image }} fallback="📦" size={PICTURE_SIZE} />
        </View>
        <View style={styles.words}>
          <View style={[styles.line, styles.passesTaps, styles.besidePencil]}>
            <Text numberOfLines={1} style={styles.name}>
              {name}
            </Text>
            {!product.status && (
              <View style={looks.inactiveBadge}>
                <Text style={looks.inactiveBadgeText}>Inactive</Text>
              </View>
            )}
            {product.isPending && <Text style={styles.waits}>Will Sync</Text>}
          </View>
          <View style={[styles.line, styles.passesTapsBetween, !isTablet && styles.besidePencil]}>
            {!!category_name && (
              <View style={[styles.passesTaps, styles.shrinks]}>
                <Text numberOfLines={1} style={styles.category}>
                  {category_name}
                </Text>
              </View>
            )}
            {(codes || isOwner) && (
              <Pressable
                accessibilityRole="button"
                accessibilityLabel={`Barcodes of ${name}: ${codes || 'none'}`}
                hitSlop={8}
                onPress={() => onCodes(product)}
                style={[looks.cardBarcodeBtn, styles.codes, !!codes && looks.cardBarcodeBtnActive]}
              >
                {!!codes && <Icon name="barcode" set="mci" size={12} color={colors.primary} />}
                <Text
                  numberOfLines={1}
                  style={[looks.cardBarcodeText, styles.shrinks, !codes && looks.cardBarcodeTextEmpty]}
                >
                  {codes || '+ Barcode'}
                </Text>
                {!!codes && isOwner && <Icon name="edit-2" size={10} color={colors.primary} />}
              </Pressable>
            )}
          </View>
          <View style={[styles.line, styles.passesTaps]}>
            <Text style={styles.from}>from</Text>
            <Text numberOfLines={1} style={styles.rate}>
              {rupees(rate)}
            </Text>
            <View style={[looks.stockPill, styles.shrinks, { backgroundColor: `${stock.color}1F` }]}>
              <View style={[looks.stockDot, { backgroundColor: stock.color }]} />
              <Text numberOfLines={1} style={[looks.stockText, styles.shrinks, styles.stock]}>
                {stock.text}
              </Text>
            </View>
          </View>
        </View>
      </View>
      {seesCosts && (
        <View style={[styles.line, styles.chips, styles.passesTaps]}>
          {single}
          {cost > 0 && (
            <View style={looks.cardCostBadge}>
              <Icon name="shield" size={11} color={colors.warningStrong} />
              <Text style={looks.cardCostText}>Cost: {rupees(cost)}</Text>
              {margin > 0 && <Text style={looks.cardMarginText}>{margin}% margin</Text>}
            </View>
          )}
        </View>
      )}
      <View style={[styles.line, styles.chips, styles.passesTaps]}>
        {!seesCosts && single}
        {qualities.slice(0, shownGrades).map(({ id, quality_name, price_per_kg }, nth) => (
          <View key={id || -nth} style={styles.grade}>
            <Text numberOfLines={1} style={[styles.gradeText, styles.shrinks]}>
              {quality_name}
            </Text>
            <Text numberOfLines={1} style={[styles.gradeText, styles.neverShrinks]}>
              : {rupees(price_per_kg)}
            </Text>
          </View>
        ))}
        {qualities.length > shownGrades && (
          <Text numberOfLines={1} style={styles.more}>
            +{qualities.length - shownGrades} more
          </Text>
        )}
      </View>
      <View style={styles.pencil}>
        <IconButton
          icon="edit-2"
          label={`Edit ${name}`}
          iconSize={15}
          onPress={() => {
            haptics.light();
            onEdit(product);
          }}
        />
      </View>
    </View>
  );
});

const chip = { paddingHorizontal: 8, borderRadius: radius.xs, overflow: 'hidden' } as const;

const styles = StyleSheet.create({
  card: {
    flex: 1,
    gap: 8,
    padding: 12,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  pressed: { backgroundColor: colors.surfaceMuted },
  // Taps on these texts reach the button that covers the whole card.
  passesTaps: { pointerEvents: 'none' },
  passesTapsBetween: { pointerEvents: 'box-none' },
  head: { pointerEvents: 'box-none', flexDirection: 'row', gap: 12 },
  words: { pointerEvents: 'box-none', flex: 1, justifyContent: 'space-between' },
  shrinks: { flexShrink: 1 },
  // Names may be truncated, amounts may not.
  neverShrinks: { flexShrink: 0 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, ...type.heading, color: colors.text },
  waits: { ...type.badge, color: colors.warning },
  besidePencil: { marginRight: 40 },
  pencil: { position: 'absolute', top: 8, right: 8 },
  category: { ...type.label, color: colors.textMuted },
  from: { ...type.label, color: colors.textMuted },
  rate: { ...type.price, flexGrow: 1, flexShrink: 0, color: colors.text },
  stock: { color: colors.text },
  chips: { minHeight: CHIP_HEIGHT, overflow: 'hidden' },
  piece: {
    ...chip,
    ...tabularDigits,
    ...type.badge,
    lineHeight: CHIP_HEIGHT - 6,
    color: colors.goStrong,
    backgroundColor: colors.successGround,
  },
  codes: { flexShrink: 1, paddingVertical: 1 },
  grade: { ...chip, flexShrink: 1, flexDirection: 'row', backgroundColor: colors.surfaceMuted },
  gradeText: { ...type.label, lineHeight: CHIP_HEIGHT - 6, color: colors.textSecondary },
  more: { ...type.badge, color: colors.textMuted },
});
