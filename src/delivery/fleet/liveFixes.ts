import { create } from 'zustand';
import type { Fix, Fixes } from './fleetNode';
import type { FleetPartner } from './fleetPartners';

/** Where everybody is at this moment. What shows one rider follows him by itself, and nothing else is drawn again. */
export const useLiveFixes = create<Fixes>(() => ({}));

/** A partner's place as it changes; the last one known to the page while nobody follows the riders. */
export function useLiveFix({ id, fix }: FleetPartner): Fix | null {
  const live = useLiveFixes((fixes) => fixes[id]);
  return live && live.at >= (fix?.at ?? 0) ? live : fix;
}
