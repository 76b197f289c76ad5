import { Pressable, StyleSheet, View } from 'react-native';
import { askAndWait, showWarningAlert } from '../foundation/alerts/alertStore';
import { Icon } from '../foundation/kit/Icon';
import { PageList, panelItems } from '../foundation/kit/PageList';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { MAX_MAP_STOPS, openDirections } from '../foundation/links/outsideLinks';
import { isTablet } from '../foundation/look/tablet';
import { colors, radius, SCREEN_X, type } from '../foundation/look/tokens';
import type { Order } from '../foundation/records/orderRecords';
import { hasPin } from '../places/orderPlace';
import { haptics } from '../platform/haptics';
import { DropRow } from './DropRow';
import type { Drop } from './drops';
import { PickupRow } from './PickupRow';
import { RunMap } from './RunMap';
import type { PickupPoint } from './runsClient';
import type { usePlannedDrops } from './usePlannedDrops';
import type { PlanningData } from './usePlanningData';
import { waitingOrderItems } from './waitingOrderItems';
import { useToday } from '../foundation/data/useToday';

/**
 * Asks which part of a long route to open, because the map app only takes a few doors at a time. Returns the
 * index of the first door.
 */
async function askForRoutePart(doors: number): Promise<number | undefined> {
  if (doors <= MAX_MAP_STOPS) return 0;
  const answers: Record<string, string> = {};
  for (let from = 0; from < doors; from += MAX_MAP_STOPS)
    answers[from] = `Doors ${from + 1} to ${Math.min(from + MAX_MAP_STOPS, doors)}`;
  const message = `The map shows ${MAX_MAP_STOPS} doors at a time.`;
  const part = await askAndWait({ title: 'Which Part?', message, answers });
  return part === undefined ? undefined : Number(part);
}

/** Opens directions in the map app, through all drops that have a pin or one part of a long route. */
export async function openInMaps(pickup: PickupPoint, drops: readonly Drop[]): Promise<void> {
  const pins = drops.filter(hasPin);
  if (!pins.length) return showWarningAlert('No pins yet', 'Pin at least one drop to open the route.');
  const from = await askForRoutePart(pins.length);
  if (from !== undefined)
    await openDirections(pins[from - 1] ?? pickup, pins.slice(from, from + MAX_MAP_STOPS));
}

type Props = {
  pickup: PickupPoint;
  drops: Drop[];
  orders: PlanningData['orders'];
  onChangePickup: () => void;
  onOpen: (id: string) => void;
  /** Functions that change the drops. */
  route: Pick<ReturnType<typeof usePlannedDrops>, 'add' | 'addBlank' | 'move' | 'remove' | 'shorten'>;
};

const NONE: Order[] = [];

/** Shows the planned run on a map and as a list, and the orders that can be added to it. */
export function RoutePlan({ pickup, drops, orders, onChangePickup, onOpen, route }: Props) {
  const taken = new Set(drops.map(({ order_id }) => order_id));
  const left = (orders.data ?? NONE).filter(({ id }) => !taken.has(id));
  const stops = [
    <PickupRow key="pickup" pickup={pickup} goesOn={drops.length > 0} onChange={onChangePickup} />,
    ...drops.map((drop, place) => (
      <DropRow
        key={drop.id}
        drop={drop}
        place={place}
        isLast={place === drops.length - 1}
        onOpen={onOpen}
        onMove={route.move}
        onRemove={route.remove}
      />
    )),
    <View key="add" style={styles.add}>
      {!drops.length && (
        <Text style={styles.hint}>Tap orders below to add them as drops, or add a drop by hand.</Text>
      )}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Add Drop by Hand"
        onPress={() => onOpen(route.addBlank())}
        style={({ pressed }) => [styles.byHand, pressed && { opacity: 0.6 }]}
      >
        <Icon name="plus" size={16} color={colors.primary} />
        <Text style={styles.byHandText}>Add Drop by Hand</Text>
      </Pressable>
    </View>,
  ];
  function shorten(): void {
    if (drops.filter(hasPin).length < 2)
      return showWarningAlert(
        'Need pins',
        'At least 2 drops need a pin before the best order can be worked out.',
      );
    haptics.success();
    route.shorten(pickup);
  }
  const bestOrder = drops.length > 1 && <SoftButton icon="shuffle" text="Best Order" onPress={shorten} />;
  const map = <RunMap pickup={pickup} drops={drops} onOpen={() => void openInMaps(pickup, drops)} />;
  const run = panelItems(stops, 'Route', bestOrder, 'route');
  const waiting = waitingOrderItems({ orders, left, day: useToday(), onAdd: route.add });
  const list = { refreshing: orders.refreshing, onRefresh: orders.refresh, onRetry: orders.reload };
  if (!isTablet) return <PageList {...list} head={map} items={[...run, ...waiting]} />;
  return (
    <View style={styles.halves}>
      <View style={styles.route}>
        <PageList {...list} head={map} items={run} />
      </View>
      <View style={styles.waiting}>
        <PageList {...list} startsWithPanel items={waiting} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  halves: { flex: 1, flexDirection: 'row' },
  route: { flex: 1 },
  // Both lists have padding at their sides. Between them one padding is enough.
  waiting: { flex: 1, marginLeft: -SCREEN_X },
  add: { gap: 10, paddingVertical: 12 },
  hint: { ...type.textSmall, color: colors.textMuted },
  byHand: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 46,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: colors.borderStrong,
    borderRadius: radius.sm,
  },
  byHandText: { ...type.name, color: colors.primary },
});
