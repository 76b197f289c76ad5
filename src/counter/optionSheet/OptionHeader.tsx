import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { Text } from '../../foundation/kit/Text';
import { HiddenWhileTyping } from '../../foundation/kit/HiddenWhileTyping';
import { rateText, unitSuffix } from '../../foundation/texts/amounts';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { colors, spacing, type } from '../../foundation/look/tokens';
import { choiceRate, type ProductChoice } from '../../catalogue/pricing';

const LOW_STOCK = 2;

type Props = {
  product: CatalogProduct;
  choice: ProductChoice | null;
  onRate: () => void;
  onClose: () => void;
};

export function OptionHeader({ product, choice, onRate, onClose }: Props) {
  const stock = choice?.grade.stock ?? 0;
  const stockColor = stock <= 0 ? colors.danger : stock < LOW_STOCK ? colors.warning : colors.successStrong;
  return (
    <HiddenWhileTyping style={styles.header}>
      <View style={styles.top}>
        <ProductPicture of={product} size={50} />
        <View style={styles.names}>
          <Text style={styles.name} numberOfLines={1} accessibilityRole="header">
            {product.name}
          </Text>
          {!!product.hindi_name && (
            <Text style={styles.hindi} numberOfLines={1}>
              {product.hindi_name}
            </Text>
          )}
        </View>
        <IconButton icon="x" label="Close" size={40} onPress={onClose} />
      </View>
      <View style={styles.chips}>
        {choice && (
          <>
            <Pressable
              accessibilityRole="button"
              accessibilityHint="Changes the selling rate"
              hitSlop={6}
              style={({ pressed }) => [styles.chip, styles.rate, pressed && styles.pressed]}
              onPress={onRate}
            >
              <Text style={[styles.chipText, styles.rateText]}>{rateText(product, choiceRate(choice))}</Text>
              <Icon name="edit-2" size={12} color={colors.primaryStrong} />
            </Pressable>
            <Chip color={stockColor}>
              {stock > 0
                ? `${stock} ${unitSuffix(product.unit, product.is_weight)} in stock`
                : 'Out of stock'}
            </Chip>
          </>
        )}
        {!!product.barcode && (
          <Chip icon="maximize" color={colors.textMuted}>
            {product.barcode}
          </Chip>
        )}
      </View>
    </HiddenWhileTyping>
  );
}

const Chip = ({ icon, color, children }: { icon?: FeatherName; color: string; children: ReactNode }) => (
  <View style={[styles.chip, { backgroundColor: `${color}17` }]}>
    {icon && <Icon name={icon} size={12} color={color} />}
    <Text style={[styles.chipText, { color }]} numberOfLines={1}>
      {children}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  header: {
    gap: 10,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  top: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  names: { flex: 1 },
  name: { ...type.title, color: colors.text },
  hindi: { ...type.textSmall, color: colors.textMuted, marginTop: 1 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 30,
    paddingHorizontal: 11,
    borderRadius: 15,
    maxWidth: '100%',
  },
  chipText: type.qty,
  rate: { backgroundColor: colors.primarySoft, borderWidth: 1, borderColor: colors.borderStrong },
  rateText: { ...type.strongFigure, color: colors.primaryStrong },
  pressed: { opacity: 0.6 },
});
