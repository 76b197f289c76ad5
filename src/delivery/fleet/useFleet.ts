import { startTransition, useEffect, useEffectEvent, useState } from 'react';
import { reuseUnchanged } from '../../foundation/data/reuseUnchanged';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { useLiveData } from '../../foundation/data/useLiveData';
import { usePolling } from '../../foundation/data/usePolling';
import { runWhileInForeground } from '../../foundation/data/runWhileInForeground';
import { fetchOrders, fetchRiders } from '../../orders/ordersClient';
import { type FeedStatus, fetchRiderFixes, streamRiderFixes } from './fleetFeed';
import type { GpsFixes } from './fleetNode';
import { buildFleetPartners, type FleetPartner } from './fleetPartners';
import { useLiveFixes } from './liveFixes';
import { clock } from '../../platform/clock';

const RELOAD_MS = 30_000;
const FIXES_MS = 5_000;
/** How often the list of riders is renewed. The markers on the map also move in between. */
const LIST_MS = 2_000;

const countOf = (fixes: GpsFixes): number => Object.keys(fixes).length;

/**
 * Streams the riders' positions, or polls them while the stream is down. Calls `onChange` when a rider
 * appears or disappears.
 */
function useFeed(active: boolean, onChange: () => void): FeedStatus {
  const [status, setStatus] = useState<FeedStatus>('connecting');
  const reads = useLatestOnlyGuard();
  const tell = (fixes: GpsFixes): void => {
    const before = countOf(useLiveFixes.getState());
    useLiveFixes.setState(fixes, true);
    if (countOf(fixes) !== before) onChange();
  };
  const tellNow = useEffectEvent(tell);
  useEffect(() => {
    if (!active) return undefined;
    const onFixes = (fixes: GpsFixes): void => {
      reads.drop();
      tellNow(fixes);
    };
    const end = runWhileInForeground(() => streamRiderFixes({ onFixes, onStatus: setStatus }).close);
    return () => {
      end();
      reads.drop();
    };
  }, [active, reads]);
  usePolling(
    async () => {
      const isNewest = reads.startRequest();
      const fixes = await fetchRiderFixes();
      if (fixes && isNewest()) tell(fixes);
    },
    FIXES_MS,
    active && status !== 'open',
  );
  return status;
}

const NOBODY: FleetPartner[] = [];

/** Live data about all riders and all orders that are not delivered yet. */
export function useFleet(active: boolean) {
  const riders = useLiveData(fetchRiders, RELOAD_MS, active);
  const orders = useLiveData(() => fetchOrders({ status: 'active' }), RELOAD_MS, active);
  const [{ now, fixes }, setSeen] = useState(() => ({ now: clock.now(), fixes: useLiveFixes.getState() }));
  // In a transition, because taps and the map are more urgent.
  const look = (): void =>
    startTransition(() => setSeen({ now: clock.now(), fixes: useLiveFixes.getState() }));
  const feed = useFeed(active, look);
  usePolling(look, LIST_MS, active);

  const isLoading = [riders, orders].some(({ data, error }) => !data && !error);
  const fresh = isLoading
    ? NOBODY
    : buildFleetPartners({ riders: riders.data ?? [], orders: orders.data ?? [], fixes, now });
  const [partners, setPartners] = useState(fresh);
  const next = reuseUnchanged(partners, fresh);
  if (next !== partners) setPartners(next);

  return {
    partners: next,
    orders: orders.data ?? [],
    feed,
    isLoading,
    /** Why riders or orders may be out of date; empty if they are not. */
    problem: riders.error || orders.error,
    refreshing: riders.refreshing || orders.refreshing,
    refresh: (): void => [riders, orders].forEach(({ refresh }) => refresh()),
  };
}
