import { create } from 'zustand';
import type { GpsFix, GpsFixes } from './fleetNode';
import { type FleetPartner, lastFix } from './fleetPartners';

/**
 * The current positions of all riders. Each marker subscribes to its own rider, so that a move renders
 * nothing else.
 */
export const useLiveFixes = create<GpsFixes>(() => ({}));

export const currentFix = (partner: FleetPartner): GpsFix | null => lastFix(partner, useLiveFixes.getState());

export const useCurrentFix = (partner: FleetPartner): GpsFix | null =>
  useLiveFixes((fixes) => lastFix(partner, fixes));
