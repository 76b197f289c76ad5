/**
 * This library is large. It loads only when something is first drawn with it, because most people's first page
 * needs none.
 */
export { Defs, LinearGradient, Path, Pattern, Rect, Stop, Svg } from 'react-native-svg';
