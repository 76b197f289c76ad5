import { memo, type ReactElement } from 'react';
import { FlatList, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { productInitials } from '../../catalogue/itemLabel';
import { tileColumns } from '../../foundation/look/cardColumns';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Text } from '../../foundation/kit/Text';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import {
  colors,
  FLOATING_BUTTON_SPACE,
  fonts,
  radius,
  SCREEN_X,
  spacing,
  type,
} from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { Photo } from '../../platform/Photo';

const GAP = 8;

type TileProps = { product: CatalogProduct; width: number; onPick: (product: CatalogProduct) => void };

const Tile = memo(function Tile({ product, width, onPick }: TileProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={product.name}
      onPress={() => {
        haptics.selection();
        onPick(product);
      }}
      style={({ pressed }) => [styles.tile, { width }, pressed && styles.pressed]}
    >
      <View style={styles.picture}>
        {product.image_url ? (
          <Photo url={product.image_url} />
        ) : (
          <Text style={styles.initials}>{productInitials(product.name)}</Text>
        )}
      </View>
      <Text numberOfLines={2} style={styles.name}>
        {product.name}
      </Text>
    </Pressable>
  );
});

type Props = {
  products: CatalogProduct[];
  /** Shown above the products, and scrolls with them. */
  head: ReactElement;
  onPick: (product: CatalogProduct) => void;
};

/** The products that labels can be printed for. */
export function LabelProductGrid({ products, head, onPick }: Props) {
  const page = useWindowDimensions();
  const columns = tileColumns(page);
  const tile = Math.floor((page.width - 2 * SCREEN_X - GAP * (columns - 1)) / columns);
  return (
    <FlatList
      key={columns}
      data={products}
      numColumns={columns}
      keyExtractor={({ id }) => String(id)}
      renderItem={({ item }) => <Tile product={item} width={tile} onPick={onPick} />}
      ListHeaderComponent={head}
      ListEmptyComponent={<EmptyState icon="search" text="No products match." />}
      initialNumToRender={columns * 5}
      maxToRenderPerBatch={columns * 3}
      windowSize={5}
      removeClippedSubviews
      keyboardShouldPersistTaps="handled"
      columnWrapperStyle={styles.row}
      contentContainerStyle={styles.content}
    />
  );
}

const styles = StyleSheet.create({
  content: { gap: GAP, padding: SCREEN_X, paddingBottom: FLOATING_BUTTON_SPACE + SCREEN_X },
  row: { gap: GAP },
  tile: {
    gap: 6,
    paddingBottom: spacing.sm,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  pressed: { opacity: 0.7 },
  picture: {
    width: '100%',
    aspectRatio: 1.15,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.surfaceMuted,
  },
  // Shown in place of a picture.
  initials: { fontFamily: fonts.displayBold, fontSize: 24, color: colors.textMuted },
  name: { minHeight: 34, paddingHorizontal: 8, ...type.tag, color: colors.text },
});
