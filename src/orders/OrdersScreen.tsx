import { useDeferredValue, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { DispatchPlannerScreen } from '../delivery/DispatchPlannerScreen';
import { EmptyState } from '../foundation/kit/EmptyState';
import { FailedState, LoadingState } from '../foundation/kit/LoadState';
import { Modal } from '../foundation/kit/Modal';
import { OutdatedStrip } from '../foundation/kit/OutdatedStrip';
import { isGranted } from '../foundation/session/permissions';
import type { StaffUser } from '../foundation/session/session';
import { useUser } from '../foundation/session/useUser';
import { colors } from '../foundation/tokens';
import { useLiveData } from '../foundation/useLiveData';
import { haptics } from '../platform/haptics';
import type { Navigate } from '../shell/pages';
import { BoardHeader } from './board/BoardHeader';
import { BoardPills } from './board/BoardPills';
import { type BoardFilter, countOrders, listedOrders } from './board/boardRules';
import { BoardTools } from './board/BoardTools';
import type { CardActions } from './board/OrderCard';
import { OrdersList } from './board/OrdersList';
import { RushBanner } from './board/RushBanner';
import { ringForTest } from './board/testRing';
import { useShopSwitches } from './board/useShopSwitches';
import { BookingsDashboardView } from './BookingsDashboardView';
import { OrderDetailModal } from './OrderDetailModal';
import type { Order } from './orderRecords';
import { fetchOrders } from './ordersClient';
import type { StepResult } from './orderSteps';
import { PackingView } from './PackingView';
import { queuedSteps } from './queuedSteps';
import { ShopOverloadModal } from './ShopOverloadModal';
import { SupportRequestsStrip } from './SupportRequestsStrip';

type Props = {
  /** This is the page in front. */
  active?: boolean;
  onNavigate: Navigate;
};

const POLL_MS = 15_000;
const RUSH_POLL_MS = 8000;
const MOST_ORDERS = 100;
const NONE: Order[] = [];

const SENIOR = ['owner', 'manager', 'admin'];
const isSenior = ({ role }: StaffUser): boolean => SENIOR.includes((role ?? '').toLowerCase());

type BoardView = 'orders' | 'packing';

/** Whoever packs starts with the packers' board. Without a word about the person the role decides. */
function firstView(user: StaffUser): BoardView {
  const isNamed = (user.permissions?.orders_packing_view ?? null) !== null;
  const packs = isNamed ? isGranted(user.permissions, 'orders_packing_view') : !isSenior(user);
  return packs ? 'packing' : 'orders';
}

const readOrders = () => fetchOrders({ limit: MOST_ORDERS });

/** The shop's live orders: what waits, who has it, and what has to happen next. */
export function OrdersScreen({ active = true, onNavigate }: Props) {
  const user = useUser();
  const staffId = Number(user?.salesman_id) || 0;
  const [view, setView] = useState<BoardView | null>(null);
  if (!view && user) setView(firstView(user));

  const switches = useShopSwitches(active);
  const { rush, instant } = switches;
  const pollMs = rush ? RUSH_POLL_MS : POLL_MS;
  const live = useLiveData(readOrders, pollMs, active && view !== 'packing');
  const { data, error, refreshing, reload, refresh, change } = live;
  const orders = data ?? NONE;
  const counts = countOrders(orders, staffId);
  useRushBuzz(rush, counts.pending);

  const [chosen, setChosen] = useState<Omit<BoardFilter, 'search'>>({
    bucket: 'active',
    channel: 'all',
    onlyMine: false,
  });
  const [search, setSearch] = useState<string | null>(null);
  const filter: BoardFilter = { ...chosen, search: search ?? '' };
  // A tap or a key shows at once; the list follows when there is time.
  const listed = useDeferredValue(filter);
  const [openOrder, setOpenOrder] = useState<number | null>(null);
  const [isPlanning, setIsPlanning] = useState(false);
  const [isSwitching, setIsSwitching] = useState(false);

  async function stepped({ queued }: StepResult): Promise<void> {
    if (queued) {
      const waiting = await queuedSteps();
      change((all) => all.map(waiting));
    }
    await reload();
  }

  const notePinRequest = (orderId: number): void =>
    change((all) =>
      all.map((order) =>
        order.id === orderId ? { ...order, location_requested_at: new Date().toISOString() } : order,
      ),
    );

  const cardActions: CardActions = {
    staffId,
    rush,
    onOpen: setOpenOrder,
    onStepped: stepped,
    onPinAsked: notePinRequest,
  };

  if (view === 'packing')
    return <PackingView active={active} onNavigate={onNavigate} onShowAll={() => setView('orders')} />;

  const isExpired = /Authentication expired|re-login/.test(error);
  // Whoever searches wants to see what is found, on a phone above the keyboard.
  const notices = search === null && (
    <View>
      {rush && <RushBanner endsAt={switches.rushEndsAt} onTurnOff={switches.toggleRush} />}
      {user && isSenior(user) && <SupportRequestsStrip active={active} onChanged={reload} />}
    </View>
  );
  const slotsOnly = instant === false;
  const openSwitches = (): void => setIsSwitching(true);
  return (
    <View style={styles.page}>
      <BoardHeader
        counts={data && counts}
        rush={rush}
        slotsOnly={slotsOnly}
        search={search}
        onSearch={setSearch}
        onOpenSwitches={openSwitches}
        onTestRing={() => ringForTest(orders[0])}
        onNavigate={onNavigate}
      />
      {search === null && (
        <BoardTools
          orders={orders}
          syncing={refreshing}
          onPack={() => setView('packing')}
          onDispatch={() => setIsPlanning(true)}
          onFleet={() => onNavigate('fleet')}
          onSync={refresh}
        />
      )}
      <BoardPills
        counts={data && counts}
        filter={filter}
        onFilter={(wanted) => setChosen((now) => ({ ...now, ...wanted }))}
        rush={rush}
        slotsOnly={slotsOnly}
        onOpenSwitches={openSwitches}
      />
      {!!data && !!error && <OutdatedStrip error={error} onRetry={refresh} />}
      {filter.bucket === 'bookings' ? (
        <BookingsDashboardView
          header={notices}
          onSelectOrder={({ id }) => setOpenOrder(id)}
          onNavigateToFactory={() => onNavigate('factory')}
        />
      ) : (
        <OrdersList
          orders={listedOrders(orders, listed, staffId)}
          startAgainFor={JSON.stringify(listed)}
          header={notices}
          empty={
            error && (!data || isExpired) && !refreshing ? (
              <FailedState
                icon="alert-circle"
                title={isExpired ? 'Session Expired' : undefined}
                message={error}
                onRetry={refresh}
              />
            ) : data ? (
              <EmptyState
                icon="shopping-bag"
                title="No Orders Found"
                text={
                  listed.search.trim()
                    ? 'No orders match your search criteria.'
                    : 'New incoming orders from website and WhatsApp will appear here automatically.'
                }
              />
            ) : (
              <LoadingState text="Fetching live orders…" />
            )
          }
          refreshing={refreshing}
          onRefresh={() => {
            haptics.light();
            refresh();
          }}
          actions={cardActions}
        />
      )}
      <OrderDetailModal
        orderId={openOrder}
        visible={openOrder !== null}
        onClose={() => setOpenOrder(null)}
        onOrderUpdated={reload}
      />
      <ShopOverloadModal
        visible={isSwitching}
        onClose={() => setIsSwitching(false)}
        rushMode={rush}
        onToggleRushMode={switches.toggleRush}
        rushEndsAt={switches.rushEndsAt}
        instantEnabled={instant}
        onToggleInstantDelivery={switches.toggleInstant}
        shopStatus={switches.status}
        onChangeShopStatus={switches.changeStatus}
        activePreparingCount={counts.preparing}
        pendingCount={counts.pending}
      />
      <Modal visible={isPlanning} animationType="slide" onRequestClose={() => setIsPlanning(false)}>
        <DispatchPlannerScreen
          onClose={() => {
            setIsPlanning(false);
            void reload();
          }}
        />
      </Modal>
    </View>
  );
}

/** In the rush nobody looks at the screen all the time: each new order is felt as well. */
function useRushBuzz(rush: boolean, pending: number): void {
  const before = useRef(0);
  useEffect(() => {
    if (rush && pending > before.current) haptics.warning();
    before.current = pending;
  }, [rush, pending]);
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
});
