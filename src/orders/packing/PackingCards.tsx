import { useEffect } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { noteScreenChange } from '../../foundation/kit/doubleTaps';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { useNow } from '../../foundation/data/useNow';
import type { PackingOrder } from './packingBoard';
import { PackingCard } from './PackingCard';
import { hasSteps, PackingFoot } from './PackingFoot';
import { CARD_GAP, useCardAtEdge } from './useCardAtEdge';
import type { PackingBoard } from './usePackingBoard';

type Props = {
  orders: PackingOrder[];
  board: PackingBoard;
  /** The signed-in packer's id, 0 for none. */
  packerId: number;
  emptyText: string;
  onScan: (orderId: number) => void;
};

const MINUTES_MS = 30_000;
/** What a packer reads stays where it is while a colleague closes a bag above it. */
const STAY = { minIndexForVisible: 0 };

/** Orders as their packers work them. */
export function PackingCards({
  orders,
  board: { refreshing, refresh, reload },
  packerId,
  emptyText,
  onScan,
}: Props) {
  const now = useNow(MINUTES_MS);
  const ids = orders.map(({ id }) => id);
  const { atEdge, onCardLayout, list } = useCardAtEdge(ids);
  const cut = orders.find((order) => order.id === atEdge && hasSteps(order));
  const hands = { packerId, reload };

  // A bag that is packed makes room for the next one, right under the finger.
  const shown = ids.join();
  useEffect(noteScreenChange, [shown]);

  return (
    <View style={styles.page}>
      <FlatList
        {...list}
        data={orders}
        keyExtractor={({ id }) => String(id)}
        renderItem={({ item }) => (
          <View style={styles.cell} onLayout={(event) => onCardLayout(item.id, event)}>
            <PackingCard
              {...hands}
              order={item}
              now={now}
              onScan={() => onScan(item.id)}
              hasFoot={item !== cut}
            />
          </View>
        )}
        maintainVisibleContentPosition={STAY}
        initialNumToRender={4}
        windowSize={7}
        refreshing={refreshing}
        onRefresh={refresh}
        contentContainerStyle={styles.list}
        ListEmptyComponent={<EmptyState icon="package" text={emptyText} />}
      />
      {cut && (
        <View style={styles.edge}>
          <Text style={styles.number}>#{cut.id}</Text>
          <View style={styles.foot}>
            <PackingFoot {...hands} order={cut} onScan={() => onScan(cut.id)} />
          </View>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  list: { paddingHorizontal: 12 },
  cell: { paddingBottom: CARD_GAP },
  edge: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 16,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  number: { ...type.total, color: colors.text },
  foot: { flex: 1 },
});
