import { Dimensions } from 'react-native';

const { width, height } = Dimensions.get('window');

/** Android draws the line here too. The shorter side counts, so turning a tablet changes nothing. */
export const isTablet = Math.min(width, height) >= 600;

/**
 * How large letters and icons stand. Styles name a phone's size, which is held in the hand; a tablet
 * lies on the counter and is read at arm's length.
 */
export const legible = (size: number): number => (isTablet ? size + 3 : size);

/**
 * How much larger than drawn a text may get with the phone's letters, at most: one that is large already, or
 * stands where nothing can give way, such as under a tab's icon.
 */
export const LITTLE_LARGER = 1.1;

/** How large the small pictures of goods and the discs of menus stand: a tablet has the room to show them. */
export const pictured = (size: number): number => (isTablet ? size * 1.5 : size);
