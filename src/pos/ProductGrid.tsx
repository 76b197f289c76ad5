import { memo, startTransition, useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import {
  RefreshControl,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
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
const ROW_H = CARD_H + GAP;
/** The cart bar floats over the end of the grid. */
const CART_BAR_ROOM = 102;
const WIDE = 600;
const NONE: CatalogProduct[] = [];
/** Rows that stand ready above and below the screen. */
const AHEAD = 3;

/**
 * All rows are equally high, so the grid draws only those around the screen, and a row that leaves at
 * one end comes back at the other with new products. Nothing is built or thrown away while scrolling.
 */
export function ProductGrid({
  products,
  startAgainFor,
  extraBottom = 0,
  refreshing,
  onRefresh,
  ...actions
}: Props) {
  const screen = useWindowDimensions();
  const [height, setHeight] = useState(screen.height);
  const [at, setAt] = useState({ topRow: 0, in: startAgainFor });
  if (at.in !== startAgainFor) setAt({ topRow: 0, in: startAgainFor });
  const scroller = useRef<ScrollViewInstance>(null);
  const scrolledIn = useRef(startAgainFor);
  // Before the new products are painted, so that nobody sees them from the middle.
  useLayoutEffect(() => {
    if (scrolledIn.current === startAgainFor) return;
    scrolledIn.current = startAgainFor;
    scroller.current?.scrollTo({ y: 0, animated: false });
  }, [startAgainFor]);

  // The rows on the screen come first; those above and below follow when there is time.
  const soon = useDeferredValue(products, NONE);

  if (!products.length) return <NothingFound />;

  const columns = screen.width >= WIDE ? 4 : 3;
  const cardWidth = (screen.width - 2 * GAP - GAP * (columns - 1)) / columns;
  const rows = Math.ceil(products.length / columns);
  const visible = Math.ceil(height / ROW_H) + 1;
  const drawn = Math.min(rows, visible + 2 * AHEAD);
  const first = Math.max(0, Math.min(at.topRow - AHEAD, rows - drawn));
  return (
    <ScrollView
      ref={scroller}
      // Opaque, so that a browser moves the list as a whole instead of painting it anew.
      style={styles.list}
      contentContainerStyle={{ height: GAP + rows * ROW_H + CART_BAR_ROOM + extraBottom }}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        const topRow = Math.floor(nativeEvent.contentOffset.y / ROW_H);
        // Row by row between the frames: a slow phone scrolls on meanwhile.
        if (topRow !== at.topRow) startTransition(() => setAt({ topRow, in: startAgainFor }));
      }}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      refreshControl={onRefresh && <RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
    >
      {Array.from({ length: drawn }, (_, place) => {
        const row = first + ((((place - first) % drawn) + drawn) % drawn);
        return (
          <Row
            key={place}
            row={row}
            products={row >= at.topRow && row < at.topRow + visible ? products : soon}
            columns={columns}
            cardWidth={cardWidth}
            {...actions}
          />
        );
      })}
    </ScrollView>
  );
}

type RowProps = CardActions & {
  row: number;
  products: CatalogProduct[];
  columns: number;
  cardWidth: number;
};

const Row = memo(function Row({ row, products, columns, cardWidth, ...actions }: RowProps) {
  return (
    <View style={[styles.row, { top: GAP + row * ROW_H }]}>
      {products.slice(row * columns, (row + 1) * columns).map((product, column) => (
        <CountedCard key={column} product={product} width={cardWidth} {...actions} />
      ))}
    </View>
  );
});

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
  list: { flex: 1, backgroundColor: colors.bg },
  row: {
    position: 'absolute',
    left: GAP,
    right: GAP,
    height: CARD_H,
    flexDirection: 'row',
    gap: GAP,
    // Lets a browser skip the rows outside the screen when it paints.
    overflow: 'hidden',
  },
  empty: { flex: 1, alignItems: 'center', gap: 8, paddingTop: 72, paddingHorizontal: 32 },
  emptyTitle: { marginTop: 4, fontFamily: fonts.bodyBold, fontSize: 16, color: colors.text },
  emptyText: { fontFamily: fonts.body, fontSize: 13.5, textAlign: 'center', color: colors.textMuted },
});
