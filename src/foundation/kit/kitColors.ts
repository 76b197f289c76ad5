/** Losses, refunds, failures, too much allocated. */
export const ROSE = '#E11D48';
/** Pending and waiting. */
export const AMBER = '#D97706';
export const VIOLET = '#7C3AED';
