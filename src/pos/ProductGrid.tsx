import { useEffect, useRef } from 'react';
import { FlatList, RefreshControl, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import type { CatalogProduct } from '../foundation/saleRecords';
import { colors, fonts } from '../foundation/tokens';
import { cartLabel } from './cartLabels';
import { usePOSStore } from './cartStore';
import { CARD_H, type CardActions, ProductCard } from './ProductCard';

type Props = CardActions & {
  products: CatalogProduct[];
  /** Another search or category starts at the top again; fresh prices do not. */
  startAgainFor: string;
  /** Free room below the last row, beside what the cart bar covers. */
  extraBottom?: number;
  refreshing: boolean;
  onRefresh?: () => void;
};

const GAP = 8;
const ROW = CARD_H + GAP;
/** The cart bar floats over the end of the grid. */
const CART_BAR_ROOM = 102;
const WIDE = 600;

export function ProductGrid({
  products,
  startAgainFor,
  extraBottom = 0,
  refreshing,
  onRefresh,
  ...actions
}: Props) {
  const list = useRef<FlatList<CatalogProduct>>(null);
  const shownFor = useRef(startAgainFor);
  useEffect(() => {
    if (shownFor.current === startAgainFor) return;
    shownFor.current = startAgainFor;
    list.current?.scrollToOffset({ offset: 0, animated: false });
  }, [startAgainFor]);
  const { width } = useWindowDimensions();
  const columns = width >= WIDE ? 4 : 3;
  const cardWidth = (width - 2 * GAP - GAP * (columns - 1)) / columns;

  if (!products.length) return <NothingFound />;
  return (
    <FlatList
      // The number of columns of a list cannot change.
      key={columns}
      ref={list}
      data={products}
      numColumns={columns}
      keyExtractor={({ id }) => String(id)}
      renderItem={({ item }) => <CountedCard product={item} width={cardWidth} {...actions} />}
      getItemLayout={(_, index) => ({ length: ROW, offset: ROW * index, index })}
      columnWrapperStyle={styles.row}
      contentContainerStyle={{ paddingHorizontal: GAP, paddingBottom: CART_BAR_ROOM + extraBottom }}
      initialNumToRender={9}
      maxToRenderPerBatch={9}
      updateCellsBatchingPeriod={30}
      windowSize={5}
      removeClippedSubviews={false}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      refreshControl={onRefresh && <RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
    />
  );
}

/** Each card listens for its own label alone, so that a tap redraws one card and not the grid. */
function CountedCard(card: Omit<Parameters<typeof ProductCard>[0], 'qtyLabel'>) {
  const qtyLabel = usePOSStore((state) => cartLabel(state.getActiveCart(), card.product.id));
  return <ProductCard {...card} qtyLabel={qtyLabel} />;
}

const NothingFound = () => (
  <View style={styles.empty}>
    <Icon name="search" size={34} color={colors.textFaint} />
    <Text style={styles.emptyTitle}>No matching products</Text>
    <Text style={styles.emptyText}>Try 'Badam', 'Kaju', 'Pista' or a category above</Text>
  </View>
);

const styles = StyleSheet.create({
  row: { gap: GAP, marginBottom: GAP },
  empty: { flex: 1, alignItems: 'center', gap: 8, paddingTop: 72, paddingHorizontal: 32 },
  emptyTitle: { marginTop: 4, fontFamily: fonts.bodyBold, fontSize: 16, color: colors.text },
  emptyText: { fontFamily: fonts.body, fontSize: 13.5, textAlign: 'center', color: colors.textMuted },
});
