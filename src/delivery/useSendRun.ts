import { useEffect, useRef } from 'react';
import { tellNotBooked } from '../accounting/bookingAlerts';
import { showInAppAlert } from '../foundation/alerts/alertStore';
import { rupees } from '../foundation/labels';
import { useOneAtATime } from '../foundation/useOneAtATime';
import { createDeliveryRun, type PickupPoint } from '../orders/dispatchClient';
import { hasPin } from '../orders/orderPlace';
import type { Rider } from '../orders/orderRecords';
import { haptics } from '../platform/haptics';
import { cashToCollect, type Drop, dropsText, isNameless } from './drops';

type Run = { pickup: PickupPoint; rider: Rider | undefined; drops: Drop[] };

type Options = Run & {
  /** The run is on its way, and must not be sent again. */
  onSent: () => void;
  /** A drop has to be seen to first. */
  onNameless: (drop: Drop) => void;
};

/** Checks a run and sends it out, once. */
export function useSendRun({ pickup, rider, drops, onSent, onNameless }: Options) {
  const { running, start } = useOneAtATime('delivery run');
  /** A customer's pin may come in while somebody is still asked whether to send without it. */
  const latest = useRef<Run>({ pickup, rider, drops });
  useEffect(() => {
    latest.current = { pickup, rider, drops };
  }, [pickup, rider, drops]);

  const send = (): void =>
    void start(async () => {
      const { pickup: from, rider: who, drops: stops } = latest.current;
      if (!who) return;
      try {
        const { run_number } = await createDeliveryRun({ pickup: from, rider_id: who.id, stops });
        haptics.success();
        onSent();
        const cash = cashToCollect(stops);
        const collect = cash ? ` · collect ${rupees(Math.round(cash))}` : '';
        showInAppAlert(
          `Sent to ${who.name}`,
          `Run ${run_number} · ${dropsText(stops.length)}${collect}.\nCustomers get the tracking link on WhatsApp.`,
          [{ text: 'Done' }],
        );
      } catch (error) {
        tellNotBooked(error, 'Not sent', 'Could not create the delivery run.');
      }
    });

  function check(): void {
    const nameless = drops.findIndex(isNameless);
    if (nameless >= 0) {
      showInAppAlert(`Drop ${nameless + 1} has no customer`, 'Add a name or a mobile number.');
      return onNameless(drops[nameless]!);
    }
    const unpinned = drops.filter((drop) => !hasPin(drop)).length;
    if (!unpinned) return send();
    showInAppAlert(
      `${dropsText(unpinned)} ${unpinned === 1 ? 'has' : 'have'} no pin`,
      'The rider gets only the address text for those.',
      [
        { text: 'Fix First', style: 'cancel' },
        { text: 'Send Anyway', onPress: send },
      ],
    );
  }

  return { isSending: running, send: check };
}
