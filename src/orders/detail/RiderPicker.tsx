import { useEffect } from 'react';
import { Pressable, StyleSheet, View, type ViewInstance } from 'react-native';
import { showErrorAlert } from '../../foundation/alerts/alertStore';
import { ignoreStrayTaps, noteLayoutShift } from '../../foundation/kit/strayTaps';
import { Hint } from '../../foundation/kit/Hint';
import { Icon } from '../../foundation/kit/Icon';
import { InlineLoadState } from '../../foundation/kit/InlineLoadState';
import { useFirstLayout } from '../../foundation/kit/scrollIntoView';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import type { Order, Rider } from '../../foundation/records/orderRecords';
import { assignedRiderOf, isOnRoad } from '../orderFacts';
import { confirmOrderChange } from '../steps/confirmOrderChange';
import { assignRider } from '../steps/orderSteps';
import { useOrderLock } from '../steps/useOrderSteps';

type Props = {
  order: Order;
  /** Undefined until the riders have loaded. */
  riders?: Rider[];
  /** Why the riders could not be loaded. */
  problem: string;
  onRetry?: () => void;
  onAssigned: () => unknown;
  /** Called once the list has been laid out, so that the page can scroll to it. */
  onShown: (picker: ViewInstance) => void;
};

/** Assigns an order to one of the shop's riders. */
export function RiderPicker({ order, riders, problem, onRetry, onAssigned, onShown }: Props) {
  const place = useFirstLayout(onShown);
  // The page scrolls to this list, so a rider may end up where "Assign Rider" was. A second tap there must not choose
  // him.
  useEffect(noteLayoutShift, [riders]);
  const { running, start } = useOrderLock(order.id);
  const assign = ({ id: riderId, name }: Rider) =>
    void start(async () => {
      let from = assignedRiderOf(order).id;
      const isMeant = await confirmOrderChange({ order }, (progress, now) => {
        from = assignedRiderOf(now).id;
        return isOnRoad(now) && ![undefined, riderId].includes(assignedRiderOf(now).id)
          ? {
              title: `Give it to ${name}?`,
              message: progress,
              answers: { yes: `Give to ${name}` },
              leave: 'Cancel',
            }
          : 'yes';
      });
      if (!isMeant) return;
      haptics.medium();
      const result = await assignRider(order.id, riderId, from);
      if (!result.success) return showErrorAlert(`Assign Error · #${order.id}`, result.error);
      haptics.success();
      await onAssigned();
    });

  return (
    <View {...place} style={styles.picker} accessibilityRole="radiogroup">
      <Text style={styles.heading}>SELECT ACTIVE RIDER</Text>
      {!riders && <InlineLoadState problem={problem} loading="Looking for riders…" onRetry={onRetry} />}
      {riders?.length === 0 && <Hint text="No riders found." />}
      {riders?.map((rider) => {
        const { id, name, phone, is_online } = rider;
        const on = id === assignedRiderOf(order).id;
        return (
          <Pressable
            key={id}
            accessibilityRole="radio"
            accessibilityLabel={`${name}, ${is_online ? 'online' : 'offline'}`}
            aria-checked={on}
            aria-disabled={running}
            disabled={running}
            onPress={ignoreStrayTaps(() => assign(rider))}
            style={({ pressed }) => [styles.rider, on && styles.riderOn, (pressed || running) && styles.dim]}
          >
            <View style={[styles.dot, is_online && styles.online]} />
            <TitleAndSubtitle title={name} sub={phone} />
            {on && <Icon name="check" size={18} color={colors.primary} />}
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  picker: { gap: 4, marginTop: 12 },
  heading: { marginBottom: 2, ...type.badge, letterSpacing: 0.5, color: colors.textMuted },
  rider: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceSoft,
  },
  riderOn: { backgroundColor: colors.primarySoft },
  dim: { opacity: 0.6 },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: colors.textFaint },
  online: { backgroundColor: colors.coGreen },
});
