import { View } from 'react-native';
import type { AdPlatform } from '../adsRecords';
import { PLATFORM_COLORS } from './adColors';

/** A dot in the colour of Meta or Google. */
export const PlatformDot = ({ platform }: { platform: AdPlatform }) => (
  <View
    style={{
      width: 8,
      height: 8,
      borderRadius: 4,
      backgroundColor: PLATFORM_COLORS[platform],
    }}
  />
);
