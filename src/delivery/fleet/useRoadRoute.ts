import { useRef } from 'react';
import { create } from 'zustand';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import { kmBetween, positionText } from '../../foundation/links/position';
import { usePolling } from '../../foundation/data/usePolling';
import { type FleetPartner, orderPositions } from './fleetPartners';
import { currentFix } from './liveFixes';
import { fetchRoadRoute, type RoadRoute } from './roadRoute';
import { clock } from '../../platform/clock';

/**
 * Each request to the map service costs money. A route is only renewed after this time, or if the rider has
 * moved this far.
 */
const RENEW_MS = 20_000;
const RENEW_KM = 0.15;
/** The pause between two requests. Drawing the routes of a large fleet all at once would freeze the map. */
const PAUSE_MS = 250;

/** The known routes by partner id. `through` tells for which stops a route was made. */
const useRoads = create<Record<number, { through: string; route: RoadRoute }>>(() => ({}));

const stopsKey = (stops: GeoPosition[]): string => stops.map(positionText).join('|');

/** The partner's remaining route by road; undefined if there is none yet for the current stops. */
export function useRoadRoute(partner: FleetPartner): RoadRoute | undefined {
  const road = useRoads((roads) => roads[partner.id]);
  return road?.through === stopsKey(orderPositions(partner.orders)) ? road.route : undefined;
}

type Asked = { from: GeoPosition; through: string; at: number };

const isDue = (last: Asked | undefined, { from, through, at }: Asked): boolean =>
  last?.through !== through || at - last.at >= RENEW_MS || kmBetween(last.from, from) >= RENEW_KM;

/** Keeps the routes of all partners up to date. The one that was requested longest ago is renewed first. */
export function useRoadRouteUpdates(partners: readonly FleetPartner[], active: boolean): void {
  const asked = useRef(new Map<number, Asked>());
  const askNext = (): void => {
    const lastAt = ({ id }: FleetPartner): number => asked.current.get(id)?.at ?? 0;
    for (const partner of [...partners].sort((one, other) => lastAt(one) - lastAt(other))) {
      const { id, orders } = partner;
      const stops = orderPositions(orders);
      const from = currentFix(partner);
      const question = from && { from, through: stopsKey(stops), at: clock.now() };
      if (!question || !stops.length || !isDue(asked.current.get(id), question)) continue;
      asked.current.set(id, question);
      void fetchRoadRoute(from, stops).then((route) => {
        if (route && asked.current.get(id) === question)
          useRoads.setState({ [id]: { through: question.through, route } });
      });
      return;
    }
  };
  usePolling(askNext, PAUSE_MS, active);
}
