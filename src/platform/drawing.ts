/**
 * Import `react-native-svg` only from here. The library is large, and most people's first page draws nothing with it.
 * Imports in this folder run when they are first used (see `metro.config.js`), so the app starts without it.
 */
export { Defs, LinearGradient, Path, Pattern, Rect, Stop, Svg } from 'react-native-svg';
