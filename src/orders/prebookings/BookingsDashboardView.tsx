import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { cardColumns } from '../../foundation/look/cardColumns';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Hint } from '../../foundation/kit/Hint';
import { FailedState, LoadingState } from '../../foundation/kit/LoadState';
import { LongList } from '../../foundation/kit/LongList';
import { Pill } from '../../foundation/kit/Pill';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { Text } from '../../foundation/kit/Text';
import { colors, FLOATING_BUTTON_SPACE, type } from '../../foundation/look/tokens';
import { BookingCard } from './BookingCard';
import type { BookedOrder, BookingRange } from '../../factory/plan/bookings';
import { BookingShortages } from './BookingShortages';
import { useBookings } from './useBookings';

type Props = {
  /** Whether the page is on screen. */
  active: boolean;
  onSelectOrder: (order: BookedOrder) => void;
  onNavigateToFactory?: () => void;
  /** The orders of the board. The bookings are loaded again when these change. */
  liveOrders?: unknown;
  refreshing?: boolean;
  onRefresh?: () => void;
  /** Shown above the bookings, and scrolls with them. */
  header?: ReactNode;
};

const RANGES: [BookingRange, string][] = [
  ['today', 'Aaj (Today)'],
  ['tomorrow', 'Kal (Tomorrow)'],
  ['week', 'Next 7 Days'],
  ['all', 'All Bookings'],
];

const NONE: BookedOrder[] = [];
const idOf = ({ id }: BookedOrder) => id;

/** The orders that customers have booked ahead, and what has to be made for them. */
export function BookingsDashboardView({
  active,
  onSelectOrder,
  onNavigateToFactory,
  liveOrders,
  refreshing = false,
  onRefresh,
  header,
}: Props) {
  const { range, bookings, error, show, retry, catchUp } = useBookings(active, liveOrders, refreshing);
  const { orders = NONE, to_make: shortages = [] } = bookings ?? {};
  const draw = (order: BookedOrder) => <BookingCard order={order} onOpen={onSelectOrder} />;

  return (
    <LongList
      items={orders}
      keyOf={idOf}
      renderItem={draw}
      columns={cardColumns}
      scrollToTopKey={range}
      spaceBelow={FLOATING_BUTTON_SPACE}
      refreshing={refreshing}
      onRefresh={onRefresh}
      header={
        <>
          {header}
          <View style={styles.header}>
            <ScrollRow contentContainerStyle={styles.ranges}>
              {RANGES.map(([key, text]) => (
                <Pill key={key} text={text} on={key === range} onPress={() => show(key)} />
              ))}
            </ScrollRow>
            {shortages.length > 0 && (
              <BookingShortages
                range={range}
                shortages={shortages}
                onSent={catchUp}
                onNavigateToFactory={onNavigateToFactory}
              />
            )}
            {bookings && (
              <View>
                <Text accessibilityRole="header" style={styles.title}>
                  Booked Orders ({orders.length})
                </Text>
                <Hint text="Shelf stock reserved on bill conversion" />
              </View>
            )}
          </View>
        </>
      }
      empty={
        error ? (
          <FailedState message={error} onRetry={retry} />
        ) : bookings ? (
          <EmptyState
            icon="calendar"
            title="No Pre-Bookings Found"
            text='No orders booked for this date range. Use "Scan Slips" or "Fast Order" to create.'
          />
        ) : (
          <LoadingState text="Loading pre-bookings & shortages..." />
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  header: { gap: 10, paddingHorizontal: 8, paddingTop: 8 },
  ranges: { gap: 8 },
  title: { ...type.heading, color: colors.text },
});
