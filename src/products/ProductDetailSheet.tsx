import { useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../catalogue/ProductPicture';
import { PAD, panel } from '../foundation/look/formStyles';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { EmptyState } from '../foundation/kit/EmptyState';
import { Hint } from '../foundation/kit/Hint';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { LoadingOrFailedState } from '../foundation/kit/LoadState';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { TitleAndSubtitle } from '../foundation/kit/TitleAndSubtitle';
import { rupees } from '../foundation/texts/amounts';
import { colors, SCREEN_X, type } from '../foundation/look/tokens';
import { useWordRoom } from '../foundation/look/useWordRoom';
import { usePageData } from '../foundation/data/usePageData';
import type { ProductCardRights } from './productCardRights';
import { boundCodeCount, isSinglePiece, qtyText, templatePrice } from './cardRules';
import type { ProductDetail, ProductRecord } from './productRecords';
import { fetchProductDetails } from './productsClient';
import { productStyles as looks } from './productStyles';
import { ProductTabs } from './ProductTabs';

type Props = ProductCardRights & {
  /** The product from the list. Its full record is loaded when the sheet opens, and again when this changes. */
  product: ProductRecord;
  onClose: () => void;
  onEdit: () => void;
  onCodes: () => void;
};

type Tab = 'grades' | 'packs' | 'godowns';

/** Shows a product's grades, packs and warehouse stock. */
export function ProductDetailSheet({ product, isOwner, seesCosts, onClose, onEdit, onCodes }: Props) {
  const [tab, setTab] = useState<Tab>('grades');
  const { data, isPreviousData, error, retry } = usePageData<ProductDetail, ProductRecord>({
    active: true,
    params: product,
    read: ({ id }) => fetchProductDetails(id),
    fallbackError: 'Could not load this product.',
  });
  const { qualities, templates } = data ?? product;
  const codes = boundCodeCount(data ?? product);
  const room = useWordRoom();
  return (
    <BottomSheet visible onClose={onClose}>
      <SheetHeader
        title={product.name || 'Product Details'}
        subtitle={`ID #${product.id} · ${product.category_name || 'Item'}`}
        onClose={onClose}
      >
        {(!data || isPreviousData) && !error && <ActivityIndicator color={colors.primary} />}
        <IconButton icon="edit-2" label={`Edit ${product.name}`} size={40} iconSize={16} onPress={onEdit} />
      </SheetHeader>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content} nestedScrollEnabled>
        <View style={[panel, styles.codes]}>
          <Icon name="barcode" set="mci" size={24} color={colors.textSecondary} />
          <View style={[styles.code, room]}>
            <Text style={styles.note}>Product & Pack Barcodes</Text>
            <Text numberOfLines={1} style={styles.name}>
              {product.barcode || (codes ? `${codes} Pack Barcodes` : 'Not Assigned')}
            </Text>
          </View>
          {isOwner && <SoftButton icon="edit-2" text="Manage Barcodes" onPress={onCodes} />}
        </View>
        <ProductTabs
          filled
          tabs={{
            grades: `Quality Grades (${qualities.length})`,
            packs: `Pack Sizes (${templates.length})`,
            godowns: 'Warehouses',
          }}
          value={tab}
          onChange={setTab}
        />
        {tab === 'grades' && <Grades product={product} grades={qualities} seesCosts={seesCosts} />}
        {tab === 'packs' && <Packs product={product} detail={data} />}
        {tab === 'godowns' &&
          (data ? (
            <WarehouseStock detail={data} unit={product.unit} />
          ) : (
            <LoadingOrFailedState problem={error} onRetry={retry} />
          ))}
      </ScrollView>
    </BottomSheet>
  );
}

type GradesProps = Pick<ProductCardRights, 'seesCosts'> & {
  product: ProductRecord;
  grades: ProductRecord['qualities'];
};

const Grades = ({ product, grades, seesCosts }: GradesProps) => (
  <View>
    {grades.map(({ id, quality_name, price_per_kg, stock_kg, avg_cost, image_url }, nth) => (
      <View key={id || -nth} style={styles.row}>
        <ProductPicture of={{ image_url }} fallback="📷" size={looks.detailGradeThumb.width} />
        <TitleAndSubtitle
          title={quality_name}
          sub={`${seesCosts ? `Cost: ${rupees(avg_cost)} · ` : ''}Stock: ${qtyText(stock_kg)} ${product.unit}`}
        />
        <Text style={styles.amount}>{rupees(price_per_kg)}</Text>
      </View>
    ))}
  </View>
);

function Packs({ product, detail }: { product: ProductRecord; detail?: ProductDetail }) {
  const { templates, variations, qualities } = detail ?? product;
  if (!templates.length)
    return <EmptyState icon="package" text="No pack sizes configured for this product." />;
  const rate = detail?.product.price_per_kg || (qualities[0]?.price_per_kg ?? 0);
  return (
    <View>
      {templates.map((pack, nth) => (
        // Two packs may have the same label, so the index is the key.
        <View key={nth} style={styles.row}>
          <View style={styles.words}>
            <View style={styles.line}>
              <Text style={styles.name}>
                {pack.weight} ({pack.unit})
              </Text>
              {isSinglePiece(pack) && (
                <View style={looks.singlePcsBadge}>
                  <Text style={looks.singlePcsBadgeText}>Single Pcs</Text>
                </View>
              )}
            </View>
            <Hint text={`Packing charge: +${rupees(pack.extra)}`} />
          </View>
          <Text style={styles.amount}>
            {rupees(templatePrice(pack, variations, rate, detail?.product ?? product))}
          </Text>
        </View>
      ))}
    </View>
  );
}

function WarehouseStock({ detail, unit }: { detail: ProductDetail; unit: string }) {
  const inStock = detail.godownStock.filter(({ stock_qty }) => stock_qty > 0);
  if (!inStock.length) return <EmptyState icon="home" text="No warehouse stock recorded." />;
  return (
    <View>
      {inStock.map(({ location_name, quality_name, stock_qty }) => (
        <View key={`${location_name} ${quality_name}`} style={styles.row}>
          <Icon name="home" size={18} color={colors.textMuted} />
          <TitleAndSubtitle title={location_name || 'Warehouse'} sub={quality_name || 'Default grade'} />
          <Text style={styles.amount}>
            {qtyText(stock_qty)} {unit}
          </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1, maxHeight: 560 },
  content: { gap: 12, paddingHorizontal: SCREEN_X, paddingVertical: 14 },
  codes: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 10,
    padding: PAD,
  },
  code: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 58,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  words: { flex: 1, gap: 2 },
  name: { ...type.name, color: colors.text },
  note: { ...type.label, color: colors.textMuted },
  amount: { ...type.amount, color: colors.text },
});
