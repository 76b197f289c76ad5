import { create } from 'zustand';
import type { Fix, Fixes } from './fleetNode';
import { type FleetPartner, lastFix } from './fleetPartners';

/** Where everybody is at this moment. What shows one rider follows him by itself, and nothing else is drawn again. */
export const useLiveFixes = create<Fixes>(() => ({}));

export const fixNow = (partner: FleetPartner): Fix | null => lastFix(partner, useLiveFixes.getState());

export const useFix = (partner: FleetPartner): Fix | null => useLiveFixes((fixes) => lastFix(partner, fixes));
