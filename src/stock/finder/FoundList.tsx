import { FlatList, Pressable, StyleSheet } from 'react-native';
import { productInitials } from '../../catalogue/itemLabel';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { rupees } from '../../foundation/texts/amounts';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { colors, FLOATING_BUTTON_SPACE, SCREEN_X } from '../../foundation/look/tokens';

type Props = { products: CatalogProduct[]; onPick: (product: CatalogProduct) => void };

/** The products that match the typed name. */
export const FoundList = ({ products, onPick }: Props) => (
  <FlatList
    style={styles.list}
    contentContainerStyle={styles.content}
    data={products}
    keyExtractor={({ id }) => String(id)}
    keyboardShouldPersistTaps="handled"
    renderItem={({ item }) => (
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={item.name}
        onPress={() => onPick(item)}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <ProductPicture of={{ image_url: item.image_url }} fallback={productInitials(item.name)} size={44} />
        <TitleAndSubtitle
          title={item.name}
          sub={item.qualities
            .map(({ quality_name, price_per_kg }) => `${quality_name} ${rupees(price_per_kg)}`)
            .join(' · ')}
          cut
        />
      </Pressable>
    )}
  />
);

const styles = StyleSheet.create({
  list: { ...StyleSheet.absoluteFill, backgroundColor: colors.surface },
  content: { paddingBottom: FLOATING_BUTTON_SPACE },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  pressed: { backgroundColor: colors.surfaceSoft },
});
