import { colors } from '../look/tokens';
/** For losses, refunds, failures, and amounts that exceed what was received. */
export const ROSE = '#E11D48';
export const VIOLET = colors.violet;
