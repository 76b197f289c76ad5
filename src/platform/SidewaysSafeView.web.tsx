/** Browsers keep their pages clear of these themselves. */
export { View as SidewaysSafeView } from 'react-native';
