import { useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { filterProducts } from '../../catalogue/productSearch';
import { ignoreStrayTaps } from '../../foundation/kit/strayTaps';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { LongList } from '../../foundation/kit/LongList';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { SearchBand } from '../../foundation/kit/SearchBand';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { rateText } from '../../foundation/texts/amounts';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { colors, tabularDigits, type } from '../../foundation/look/tokens';
import { listRow } from '../../foundation/look/formStyles';
import { cardColumns } from '../../foundation/look/cardColumns';

type Props = {
  visible: boolean;
  products: CatalogProduct[];
  onSelectProduct: (product: CatalogProduct) => void;
  onClose: () => void;
};

const keyOf = ({ id }: CatalogProduct) => id;

/** Page for picking one of the shop's products, for the customer's chat or order. */
export const CatalogPickerModal = ({ visible, ...sheet }: Props) => visible && <PickerSheet {...sheet} />;

function priceOf(product: CatalogProduct): string {
  const [grade] = product.qualities;
  return grade?.price_per_kg ? rateText(product, grade.price_per_kg) : 'View prices';
}

function PickerSheet({ products, onSelectProduct, onClose }: Omit<Props, 'visible'>) {
  const [search, setSearch] = useState('');
  const deferredSearch = useDeferredValue(search);
  const renderProduct = (product: CatalogProduct) => (
    <View style={listRow}>
      <ProductPicture of={product} size={44} />
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.name}>
          {product.name}
        </Text>
        <Text numberOfLines={1} style={styles.price}>
          {priceOf(product)}
        </Text>
      </View>
      <SoftButton
        icon="send"
        text="Send"
        label={`Send ${product.name}`}
        onPress={ignoreStrayTaps(() => onSelectProduct(product))}
      />
    </View>
  );
  return (
    <PageSheet closable title="Send Product Card" onBack={onClose}>
      <SearchBand value={search} onChange={setSearch} placeholder="Search products…" />
      <LongList
        items={filterProducts(products, 'all', deferredSearch)}
        keyOf={keyOf}
        renderItem={renderProduct}
        columns={cardColumns}
        scrollToTopKey={deferredSearch}
        empty={
          <EmptyState
            icon="package"
            text={
              products.length ? 'No product has this name.' : 'The products come once there is a connection.'
            }
          />
        }
      />
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  texts: { flex: 1, gap: 2 },
  name: { ...type.name, color: colors.text },
  price: { ...tabularDigits, ...type.label, color: colors.textMuted },
});
