import { colors } from '../../foundation/look/tokens';
import type { PartnerStatus } from './fleetPartners';

/** White letters on amber cannot be read in the sun. */
export const inkOn = (color: string): string => (color === colors.amber ? colors.text : colors.white);

export const STATUS_COLORS: Record<PartnerStatus, string> = {
  delivering: colors.success,
  standby: colors.warning,
  offline: colors.textMuted,
};

/** A status as people say it: "out for delivery". */
export const inWords = (status: string): string => status.replaceAll('_', ' ');
