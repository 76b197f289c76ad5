import { colors } from '../../foundation/look/tokens';

/** People with red-green colour blindness can tell these two colours apart. */
export const PLATFORM_COLORS = { meta: '#2a78d6', google: '#eb6834' };
/** The colour of a headline in Google's search results. */
export const HEADLINE_COLOR = '#1a0dab';
/** The colour of the "Shop now" button on Meta's ads. */
export const SHOP_NOW_COLOR = '#0369A1';
/** Marks what the AI does. */
export const AI_VIOLET = colors.violetStrong;
