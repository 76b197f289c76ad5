import { View } from 'react-native';
import type { AdPlatform } from '../adsRecords';
import { PLATFORMS } from './adColors';

/** A dot in the colour of Meta or Google. */
export const PlatformDot = ({ platform }: { platform: AdPlatform }) => (
  <View
    style={{
      width: 8,
      height: 8,
      borderRadius: 4,
      backgroundColor: PLATFORMS[platform],
    }}
  />
);
