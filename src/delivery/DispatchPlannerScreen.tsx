import { useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showQuestionAlert } from '../foundation/alerts/alertStore';
import { BigButton } from '../foundation/kit/BigButton';
import { IconButton } from '../foundation/kit/IconButton';
import { PageSheet } from '../foundation/kit/PageSheet';
import { Text } from '../foundation/kit/Text';
import { wholeRupees } from '../foundation/texts/amounts';
import { colors, tabularDigits, type } from '../foundation/look/tokens';
import type { Order } from '../foundation/records/orderRecords';
import { haptics } from '../platform/haptics';
import { cashToCollect, dropCountText } from './drops';
import { PickupSheet } from './PickupSheet';
import { RiderStrip } from './RiderStrip';
import { routeKm } from './route';
import { openInMaps, RoutePlan } from './RoutePlan';
import type { PickupPoint } from './runsClient';
import { StopSheet } from './StopSheet';
import { forgetSavedRoute, usePlannedDrops } from './usePlannedDrops';
import { usePlanningData } from './usePlanningData';
import { useSendRun } from './useSendRun';

type Props = {
  onClose: () => void;
  /** Orders that are in the route when the planner opens. */
  prefillOrders?: Order[];
};

const NONE: Order[] = [];

/** Plans a delivery run and sends it to a rider. */
export function DispatchPlannerScreen({ onClose, prefillOrders = NONE }: Props) {
  const route = usePlannedDrops(prefillOrders);
  const { drops, change, askPin, moveTo, takeOut, remove } = route;
  // Deferred, so that typing in a drop's sheet stays fast while the page behind it catches up.
  const shownDrops = useDeferredValue(drops);
  const { orders, points, usual, riders, lookForRiders } = usePlanningData();
  const [chosenPickup, setChosenPickup] = useState<PickupPoint | null>(null);
  const pickup = chosenPickup ?? usual;
  const [riderId, setRiderId] = useState<number | null>(null);
  const rider = riders?.find(({ id }) => id === riderId);
  const [isChoosingPickup, setChoosingPickup] = useState(false);
  /** Id of the drop whose sheet is open. */
  const [openId, setOpenId] = useState<string | null>(null);
  const open = drops.findIndex(({ id }) => id === openId);

  function close(): void {
    forgetSavedRoute();
    onClose();
  }

  const km = routeKm(pickup, drops);
  const cash = cashToCollect(drops);
  const { isSending, send } = useSendRun({
    pickup,
    rider,
    drops,
    onSent: close,
    onGone: (gone) => {
      takeOut(gone);
      // Reload the waiting orders, or the removed orders would be listed among them again.
      void orders.reload();
    },
    onNewPlace: moveTo,
    onInvalidDrop: ({ id }) => setOpenId(id),
  });

  function back(): void {
    if (!drops.length) return close();
    showQuestionAlert('Leave without sending?', 'This route will be lost.', [
      { text: 'Stay', style: 'cancel' },
      { text: 'Leave', style: 'destructive', onPress: close },
    ]);
  }

  return (
    <PageSheet
      title="Dispatch"
      subtitle="Pickup → drops → rider"
      onBack={back}
      locked={isSending}
      aside={
        <IconButton
          icon="navigation"
          label="Directions for the route"
          size={40}
          onPress={() => void openInMaps(pickup, drops)}
        />
      }
      foot={
        <>
          <Text style={styles.summary}>
            {dropCountText(drops.length)}
            {km > 0 && ` · ≈ ${km.toFixed(1)} km`}
            {' · '}
            {cash > 0 ? <Text style={styles.cash}>Collect {wholeRupees(cash)}</Text> : 'Nothing to collect'}
          </Text>
          <RiderStrip
            riders={riders}
            chosen={riderId}
            onChoose={(id) => {
              // The rider cannot be changed while the run is being sent. If the answer got lost, a second try would
              // send out another rider too.
              if (isSending) return;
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
      {/* No changes while the run is being sent: they would not be in it, and are lost when the page closes. */}
      <View style={styles.plan} pointerEvents={isSending ? 'none' : 'auto'}>
        <RoutePlan
          pickup={pickup}
          drops={shownDrops}
          orders={orders}
          onChangePickup={() => setChoosingPickup(true)}
          onOpen={setOpenId}
          route={route}
        />
      </View>
      {open >= 0 && (
        <StopSheet
          key={openId}
          drop={drops[open]!}
          place={open}
          pickup={pickup}
          onChange={change}
          onAskPin={(drop) => void askPin(drop)}
          onRemove={() => {
            remove(drops[open]!.id);
            setOpenId(null);
          }}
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
  plan: { flex: 1 },
  summary: { ...tabularDigits, ...type.textSmall, color: colors.textSecondary },
  cash: { ...type.strong, color: colors.text },
});
