import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { showInAppAlert } from '../foundation/alerts/alertStore';
import { BigButton } from '../foundation/kit/BigButton';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { PageList, panelItems } from '../foundation/kit/PageList';
import { PageSheet } from '../foundation/kit/PageSheet';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/labels';
import { openDirections } from '../foundation/outsideLinks';
import { colors, evenDigits, fonts } from '../foundation/tokens';
import type { PickupPoint } from '../orders/dispatchClient';
import { hasPin } from '../orders/orderPlace';
import type { Order } from '../orders/orderRecords';
import { haptics } from '../platform/haptics';
import { DropRow } from './DropRow';
import { cashToCollect, dropsText } from './drops';
import { PickupRow } from './PickupRow';
import { PickupSheet } from './PickupSheet';
import { RiderStrip } from './RiderStrip';
import { routeKm } from './route';
import { RunMap } from './RunMap';
import { StopSheet } from './StopSheet';
import { useDrops } from './useDrops';
import { usePlanning } from './usePlanning';
import { useSendRun } from './useSendRun';
import { waitingItems } from './waitingItems';

type Props = {
  onClose: () => void;
  /** In the route from the start. */
  prefillOrders?: Order[];
};

const NONE: Order[] = [];

/** Puts a rider's run together, and sends it out. */
export function DispatchPlannerScreen({ onClose, prefillOrders = NONE }: Props) {
  const route = useDrops(prefillOrders);
  const { drops } = route;
  const { orders, points, usual, riders, lookForRiders } = usePlanning();
  const [chosenPickup, setChosenPickup] = useState<PickupPoint | null>(null);
  const pickup = chosenPickup ?? usual;
  const [riderId, setRiderId] = useState<number | null>(null);
  const rider = riders?.find(({ id }) => id === riderId);
  const [isChoosingPickup, setChoosingPickup] = useState(false);
  /** The drop that is seen in full. */
  const [openId, setOpenId] = useState<string | null>(null);
  const open = drops.findIndex(({ id }) => id === openId);

  const taken = new Set(drops.map(({ order_id }) => order_id));
  const left = (orders.data ?? NONE).filter(({ id }) => !taken.has(id));
  const km = routeKm(pickup, drops);
  const cash = cashToCollect(drops);
  const { isSending, send } = useSendRun({
    pickup,
    rider,
    drops,
    onSent: onClose,
    onNameless: ({ id }) => setOpenId(id),
  });

  function back(): void {
    if (!drops.length) return onClose();
    showInAppAlert('Leave without sending?', 'This route will be lost.', [
      { text: 'Stay', style: 'cancel' },
      { text: 'Leave', style: 'destructive', onPress: onClose },
    ]);
  }

  function openInMaps(): void {
    const pins = drops.filter(hasPin);
    if (pins.length) void openDirections(pickup, pins);
    else showInAppAlert('No pins yet', 'Pin at least one drop to open the route.');
  }

  const stops = [
    <PickupRow
      key="pickup"
      pickup={pickup}
      goesOn={drops.length > 0}
      onChange={() => setChoosingPickup(true)}
    />,
    ...drops.map((drop, place) => (
      <DropRow
        key={drop.id}
        drop={drop}
        place={place}
        isLast={place === drops.length - 1}
        onOpen={() => setOpenId(drop.id)}
        onMove={(step) => route.move(drop.id, step)}
        onRemove={() => route.remove(drop.id)}
      />
    )),
    <View key="add" style={styles.add}>
      {!drops.length && (
        <Text style={styles.hint}>Tap orders below to add them as drops, or add a drop by hand.</Text>
      )}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Add Drop by Hand"
        onPress={() => setOpenId(route.addBlank())}
        style={({ pressed }) => [styles.byHand, pressed && { opacity: 0.6 }]}
      >
        <Icon name="plus" size={16} color={colors.primary} />
        <Text style={styles.byHandText}>Add Drop by Hand</Text>
      </Pressable>
    </View>,
  ];
  const bestOrder = drops.length > 1 && (
    <SoftButton icon="shuffle" text="Best Order" onPress={() => route.shorten(pickup)} />
  );

  return (
    <PageSheet
      title="Dispatch"
      subtitle="Pickup → drops → rider"
      onBack={back}
      locked={isSending}
      aside={<IconButton icon="navigation" label="Directions for the route" size={40} onPress={openInMaps} />}
      foot={
        <>
          <Text style={styles.summary}>
            {dropsText(drops.length)}
            {km > 0 && ` · ≈ ${km.toFixed(1)} km`}
            {' · '}
            {cash > 0 ? (
              <Text style={styles.cash}>Collect {rupees(Math.round(cash))}</Text>
            ) : (
              'Nothing to collect'
            )}
          </Text>
          <RiderStrip
            riders={riders}
            chosen={riderId}
            onChoose={(id) => {
              haptics.light();
              setRiderId(id);
            }}
            onRetry={lookForRiders}
          />
          <BigButton
            text={
              !drops.length
                ? 'Add a Drop First'
                : rider
                  ? `Send ${drops.length} Drop${drops.length > 1 ? 's' : ''} to ${rider.name}`
                  : 'Pick a Rider'
            }
            disabled={!drops.length || !rider}
            busy={isSending}
            onPress={send}
          />
        </>
      }
    >
      <PageList
        head={<RunMap pickup={pickup} drops={drops} onOpen={openInMaps} />}
        items={[
          ...panelItems(stops, 'Route', bestOrder),
          ...waitingItems({ orders, left, onAdd: route.add }),
        ]}
        refreshing={orders.refreshing}
        onRefresh={orders.refresh}
        onRetry={orders.reload}
      />
      {open >= 0 && (
        <StopSheet
          key={openId}
          drop={drops[open]!}
          place={open}
          pickup={pickup}
          onChange={route.change}
          onAskPin={(drop) => void route.askPin(drop)}
          onRemove={() => route.remove(drops[open]!.id)}
          onClose={() => setOpenId(null)}
        />
      )}
      {isChoosingPickup && (
        <PickupSheet
          points={points}
          current={pickup}
          onPick={(point) => {
            haptics.light();
            setChosenPickup(point);
            setChoosingPickup(false);
          }}
          onClose={() => setChoosingPickup(false)}
        />
      )}
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  add: { gap: 10, paddingVertical: 12 },
  hint: { fontFamily: fonts.bodyMedium, fontSize: 13.5, lineHeight: 19, color: colors.textMuted },
  byHand: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 46,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: colors.borderStrong,
    borderRadius: 12,
  },
  byHandText: { fontFamily: fonts.bodySemi, fontSize: 14, color: colors.primary },
  summary: { ...evenDigits, fontFamily: fonts.bodyMedium, fontSize: 13.5, color: colors.textSecondary },
  cash: { fontFamily: fonts.bodyBold, color: colors.text },
});
