import { useRef } from 'react';
import { create } from 'zustand';
import type { Position } from '../../foundation/links/outsideLinks';
import { kmBetween, spotOf } from '../../foundation/links/position';
import { usePolling } from '../../foundation/data/usePolling';
import { doorsOf, type FleetPartner } from './fleetPartners';
import { fixNow } from './liveFixes';
import { fetchRoadRoute, type RoadRoute } from './roadRoute';
import { clock } from '../../platform/clock';

/** A map service is paid for each question. */
const REST_MS = 20_000;
const MOVED_KM = 0.15;
/** Between two questions: the ways of a large fleet, drawn all at once, would hold the map still. */
const APART_MS = 250;

/** The ways that are known, by the partners' ids, each with the doors that it leads to. */
const useRoads = create<Record<number, { through: string; route: RoadRoute }>>(() => ({}));

const throughOf = (stops: Position[]): string => stops.map(spotOf).join('|');

/** The way by road that a partner still has to go. One to other doors than he has now would lead where he has been. */
export function useRoad(partner: FleetPartner): RoadRoute | undefined {
  const road = useRoads((roads) => roads[partner.id]);
  return road?.through === throughOf(doorsOf(partner.orders)) ? road.route : undefined;
}

type Asked = { from: Position; through: string; at: number };

const isDue = (last: Asked | undefined, { from, through, at }: Asked): boolean =>
  last?.through !== through || at - last.at >= REST_MS || kmBetween(last.from, from) >= MOVED_KM;

/** Asks for everybody's way, again when it may have changed. Who has waited longest comes first. */
export function useRoadQuestions(partners: readonly FleetPartner[], active: boolean): void {
  const asked = useRef(new Map<number, Asked>());
  const askNext = (): void => {
    const lastAt = ({ id }: FleetPartner): number => asked.current.get(id)?.at ?? 0;
    for (const partner of [...partners].sort((one, other) => lastAt(one) - lastAt(other))) {
      const { id, orders } = partner;
      const stops = doorsOf(orders);
      const from = fixNow(partner);
      const question = from && { from, through: throughOf(stops), at: clock.now() };
      if (!question || !stops.length || !isDue(asked.current.get(id), question)) continue;
      asked.current.set(id, question);
      void fetchRoadRoute(from, stops).then((route) => {
        if (route && asked.current.get(id) === question)
          useRoads.setState({ [id]: { through: question.through, route } });
      });
      return;
    }
  };
  usePolling(askNext, APART_MS, active);
}
