import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { IconButton } from '../../foundation/kit/IconButton';
import { Text } from '../../foundation/kit/Text';
import { priceDisplay } from '../../foundation/texts/amounts';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { colors, elevation, radius, spacing, type } from '../../foundation/look/tokens';
import { checkoutStyles } from '../checkout/checkoutStyles';
import type { findProducts } from './cartGroups';

type Props = {
  found: ReturnType<typeof findProducts>;
  onOpen: (product: CatalogProduct) => void;
  onAdd: (product: CatalogProduct) => void;
};

/** What the search found, floating over the cart. */
export function CartSearchResults({ found, onOpen, onAdd }: Props) {
  if (!found.length) return null;
  return (
    <ScrollView keyboardShouldPersistTaps="always" style={[styles.list, elevation.md]}>
      {found.map(({ product, inCart }) => (
        <View key={product.id} style={styles.row}>
          <Pressable accessibilityRole="button" onPress={() => onOpen(product)} style={styles.texts}>
            <Text numberOfLines={1} style={styles.name}>
              {product.name}
            </Text>
            <Text style={checkoutStyles.label}>
              {priceDisplay(product)}
              {inCart > 0 && `  ·  ${inCart} in cart`}
            </Text>
          </Pressable>
          {product.qualities.length > 0 && (
            <IconButton
              icon="plus"
              label={`Add ${product.name}`}
              color={colors.primary}
              background={colors.primarySoft}
              onPress={() => onAdd(product)}
            />
          )}
        </View>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  list: {
    position: 'absolute',
    top: 0,
    maxHeight: '100%',
    left: spacing.md,
    right: spacing.md,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingLeft: 14,
    paddingRight: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  texts: { flex: 1, minWidth: 0, minHeight: 54, paddingVertical: 6, justifyContent: 'center', gap: 2 },
  name: { ...type.name, color: colors.text },
});
