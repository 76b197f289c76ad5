import { create } from 'zustand';
import type { Fix, Fixes } from './fleetNode';
import { type FleetPartner, lastFix } from './fleetPartners';

/**
 * The current positions of all riders. Each marker subscribes to its own rider, so that a move renders
 * nothing else.
 */
export const useLiveFixes = create<Fixes>(() => ({}));

export const currentFix = (partner: FleetPartner): Fix | null => lastFix(partner, useLiveFixes.getState());

export const useCurrentFix = (partner: FleetPartner): Fix | null =>
  useLiveFixes((fixes) => lastFix(partner, fixes));
