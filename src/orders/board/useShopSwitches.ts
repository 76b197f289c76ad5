import { useEffect, useState } from 'react';
import { showErrorAlert } from '../../foundation/alerts/alertStore';
import { createMutex } from '../../foundation/turns/createMutex';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { clockLabel, readServerTime } from '../../foundation/texts/time';
import { usePolling } from '../../foundation/data/usePolling';
import { haptics } from '../../platform/haptics';
import { keepAwake } from '../../platform/keepAwake';
import { keyValue } from '../../platform/keyValue';
import {
  type AvailabilityChange,
  getShopAvailability,
  setShopAvailabilityControls,
  type ShopAvailability,
} from './availability';

export type ShopStatus = NonNullable<ShopAvailability['shop_status']>;

const RUSH_KEY = '@kvr_orders_rush_mode';
const KEEP_AWAKE_TAG = 'KVR_ORDERS_RUSH_MODE';
const READ_MS = 60_000;

const isOn = (flag: number | undefined): boolean | undefined => (flag === undefined ? undefined : flag === 1);

/** The back office usually sends a full timestamp, of which only the time of day is shown. */
function endLabel(told: string | undefined): string {
  const end = readServerTime(told);
  return end ? clockLabel(end) : (told ?? '');
}

/**
 * The switches for rush hour, quick delivery and the website, as reported by the back office. A change shows while it
 * is being sent, and is reverted if the back office refuses it.
 */
export function useShopSwitches(active: boolean) {
  const [reported, setReported] = useState<AvailabilityChange & { endsAt?: string }>({});
  const [sending, setSending] = useState<AvailabilityChange>({});
  const [rememberedRush, setRememberedRush] = useState(false);
  const reads = useLatestOnlyGuard();
  const changes = useLatestOnlyGuard();
  const [queueChange] = useState(createMutex);

  async function read(): Promise<void> {
    const isNewest = reads.startRequest();
    const told = await getShopAvailability();
    if (!told || !isNewest()) return;
    setReported((before) => ({
      is_rush_hour: isOn(told.is_rush_hour) ?? before.is_rush_hour,
      local_instant_enabled: isOn(told.local_instant_enabled) ?? before.local_instant_enabled,
      shop_status: told.shop_status || before.shop_status,
      endsAt: endLabel(told.rush_ends_at),
    }));
  }
  usePolling(read, READ_MS, active);

  useEffect(() => {
    keyValue.get(RUSH_KEY).then(
      (stored) => setRememberedRush(stored === '1'),
      () => {},
    );
  }, []);

  const {
    is_rush_hour: told,
    local_instant_enabled: instant,
    shop_status: status = 'auto',
  } = { ...reported, ...sending };
  const confirmedRush = reported.is_rush_hour;
  const rush = told ?? rememberedRush;

  useEffect(() => {
    if (confirmedRush !== undefined) keyValue.set(RUSH_KEY, confirmedRush ? '1' : '0').catch(() => {});
  }, [confirmedRush]);

  useEffect(() => {
    // Only a value from the back office keeps the screen on, not the one remembered from an earlier day.
    if (!told) return;
    keepAwake.hold(KEEP_AWAKE_TAG);
    return () => keepAwake.release(KEEP_AWAKE_TAG);
  }, [told]);

  async function change(wanted: AvailabilityChange): Promise<void> {
    const isLast = changes.startRequest();
    setSending((now) => ({ ...now, ...wanted }));
    const isAccepted = await queueChange(() => setShopAvailabilityControls(wanted));
    if (isAccepted) setReported((now) => ({ ...now, ...wanted }));
    else {
      haptics.error();
      showErrorAlert('Not changed', 'The website stays as it was. Check the connection and try again.');
    }
    if (!isLast()) return;
    setSending({});
    void read();
  }

  return {
    rush,
    rushEndsAt: (rush && reported.endsAt) || '',
    /** Quick delivery by the shop's own riders; undefined until the back office has reported it. */
    instant,
    status,
    toggleRush(): void {
      haptics[rush ? 'medium' : 'success']();
      void change({ is_rush_hour: !rush });
    },
    toggleInstant(): void {
      const on = instant === false;
      haptics[on ? 'success' : 'warning']();
      void change({ local_instant_enabled: on });
    },
    changeStatus(next: ShopStatus): void {
      haptics.medium();
      void change({ shop_status: next });
    },
  };
}
