import { colors } from '../look/tokens';
/** Losses, refunds, failures, too much allocated. */
export const ROSE = '#E11D48';
export const VIOLET = colors.violet;
