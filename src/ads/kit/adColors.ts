import { colors } from '../../foundation/look/tokens';

/** Told apart also by those who see no red. */
export const PLATFORMS = { meta: '#2a78d6', google: '#eb6834' };
/** A result's headline, as the search engine writes it. */
export const HEADLINE = '#1a0dab';
/** What a customer presses on an ad. */
export const SHOP_NOW = '#0369A1';
/** Marks what the AI does. */
export const AI_VIOLET = colors.violetStrong;
