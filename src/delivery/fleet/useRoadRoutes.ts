import { useEffect, useRef, useState } from 'react';
import type { Position } from '../../foundation/outsideLinks';
import { kmBetween, spotOf } from '../../foundation/position';
import { doorOf, type FleetPartner } from './fleetPartners';
import { fetchRoadRoute, type RoadRoute } from './roadRoute';

/** A map service is paid for each question. */
const REST_MS = 20_000;
const MOVED_KM = 0.15;

/** Somebody with stops before him. */
type Way = { id: number; from: Position; stops: Position[]; through: string };

function waysOf(partners: readonly FleetPartner[]): Way[] {
  return partners.flatMap(({ id, fix, orders }) => {
    const stops = orders.map(doorOf).filter((door) => door !== null);
    return fix && stops.length ? [{ id, from: fix, stops, through: stops.map(spotOf).join('|') }] : [];
  });
}

type Asked = Way & { at: number };

const isDue = (last: Asked | undefined, { from, through }: Way): boolean =>
  last?.through !== through || Date.now() - last.at >= REST_MS || kmBetween(last.from, from) >= MOVED_KM;

/** The way by road that each partner still has to go, by his id. */
export function useRoadRoutes(partners: readonly FleetPartner[]): Record<number, RoadRoute> {
  const ways = waysOf(partners);
  const [found, setFound] = useState<Record<number, { through: string; route: RoadRoute }>>({});
  const asked = useRef(new Map<number, Asked>());

  useEffect(() => {
    for (const way of ways) {
      const { id, from, stops, through } = way;
      if (!isDue(asked.current.get(id), way)) continue;
      const question = { ...way, at: Date.now() };
      asked.current.set(id, question);
      void fetchRoadRoute(from, stops).then((route) => {
        if (route && asked.current.get(id) === question)
          setFound((now) => ({ ...now, [id]: { through, route } }));
      });
    }
  }, [ways]);

  return Object.fromEntries(
    // A way through other stops than he has now would lead to doors where he has been.
    ways.flatMap(({ id, through }) => (found[id]?.through === through ? [[id, found[id].route]] : [])),
  );
}
