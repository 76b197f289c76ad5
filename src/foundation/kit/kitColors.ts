/** Losses, refunds, failures, too much allocated. */
export const ROSE = '#E11D48';
export const VIOLET = '#7C3AED';
