import { Dimensions } from 'react-native';

const { width, height } = Dimensions.get('window');

/**
 * Android also calls a device a tablet from 600 dp on. The shorter side counts, so that rotating the device
 * changes nothing.
 */
export const isTablet = Math.min(width, height) >= 600;

/**
 * The size of text and icons on this device. Styles give the size for a phone, which is held in the hand. A
 * tablet lies on the counter and is read from further away.
 */
export const responsiveFontSize = (size: number): number => (isTablet ? size + 3 : size);

/** The `maxFontSizeMultiplier` of `TightText`, and of fields that have as little room. */
export const TIGHT_FONT_SCALE = 1.1;

/**
 * The size of small product pictures and menu icons on this device. Styles give the size for a phone. A
 * tablet has room for larger ones.
 */
export const responsiveImageSize = (size: number): number => (isTablet ? size * 1.5 : size);
