import { useEffect, useState } from 'react';
import { tellFailure } from '../../foundation/alerts/alertStore';
import { inTurn } from '../../foundation/turns/inTurn';
import { useNewestWins } from '../../foundation/data/newestWins';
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
import { isOne } from '../../foundation/records/rows';

export type ShopStatus = ShopAvailability['shop_status'];

const RUSH_KEY = '@kvr_orders_rush_mode';
const AWAKE = 'KVR_ORDERS_RUSH_MODE';
const READ_MS = 60_000;

const isOn = (flag: number | undefined): boolean | undefined =>
  flag === undefined || flag === null ? undefined : isOne(flag);

/** Mostly a moment, of which the hour tells enough. */
function endLabel(told: string | undefined): string {
  const end = readServerTime(told);
  return end ? clockLabel(end) : (told ?? '');
}

/**
 * Rush hour, quick delivery and the website's status: as the back office has them, and above that what
 * is being sent to it. What it does not take falls back by itself.
 */
export function useShopSwitches(active: boolean) {
  const [known, setKnown] = useState<AvailabilityChange & { endsAt?: string }>({});
  const [sending, setSending] = useState<AvailabilityChange>({});
  const [wasRush, setWasRush] = useState(false);
  const reads = useNewestWins();
  const changes = useNewestWins();
  const [inOrder] = useState(inTurn);

  async function read(): Promise<void> {
    const isNewest = reads.ask();
    const told = await getShopAvailability();
    if (!told || !isNewest()) return;
    setKnown((before) => ({
      is_rush_hour: isOn(told.is_rush_hour) ?? before.is_rush_hour,
      local_instant_enabled: isOn(told.local_instant_enabled) ?? before.local_instant_enabled,
      shop_status: told.shop_status || before.shop_status,
      endsAt: endLabel(told.rush_ends_at),
    }));
  }
  usePolling(read, READ_MS, active);

  useEffect(() => {
    keyValue.get(RUSH_KEY).then(
      (stored) => setWasRush(stored === '1'),
      () => {},
    );
  }, []);

  const {
    is_rush_hour: told,
    local_instant_enabled: instant,
    shop_status: status = 'auto',
  } = { ...known, ...sending };
  const settled = known.is_rush_hour;
  const rush = told ?? wasRush;

  useEffect(() => {
    if (settled !== undefined) keyValue.set(RUSH_KEY, settled ? '1' : '0').catch(() => {});
  }, [settled]);

  useEffect(() => {
    // What the phone remembers of an earlier day is no reason to keep its screen on.
    if (!told) return;
    keepAwake.hold(AWAKE);
    return () => keepAwake.release(AWAKE);
  }, [told]);

  async function change(wanted: AvailabilityChange): Promise<void> {
    const isLast = changes.ask();
    setSending((now) => ({ ...now, ...wanted }));
    const isTaken = await inOrder(() => setShopAvailabilityControls(wanted));
    if (isTaken) setKnown((now) => ({ ...now, ...wanted }));
    else {
      haptics.error();
      tellFailure('Not changed', 'The website stays as it was. Check the connection and try again.');
    }
    if (!isLast()) return;
    setSending({});
    void read();
  }

  return {
    rush,
    rushEndsAt: (rush && known.endsAt) || '',
    /** Own-rider quick delivery; undefined until the back office has told it. */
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
