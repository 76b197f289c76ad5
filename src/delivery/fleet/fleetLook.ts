import { colors } from '../../foundation/look/tokens';
import type { PartnerStatus } from './fleetPartners';

/** The text colour for a background. White text on amber is hard to read in the sun. */
export const inkOn = (color: string): string => (color === colors.amber ? colors.text : colors.white);

export const STATUS_COLORS: Record<PartnerStatus, string> = {
  delivering: colors.success,
  standby: colors.warning,
  offline: colors.textMuted,
};

/** For example "out for delivery" for `out_for_delivery`. */
export const readableStatus = (status: string): string => status.replaceAll('_', ' ');
