/** Large, and read only when something is first drawn with it: most people start without. */
export { Defs, LinearGradient, Path, Pattern, Rect, Stop, Svg } from 'react-native-svg';
