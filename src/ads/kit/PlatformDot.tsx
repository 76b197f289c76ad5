import { View } from 'react-native';
import type { AdPlatform } from '../adsRecords';
import { PLATFORMS } from './adColors';

/** Tells Meta's things from Google's; their names stand beside it where it matters. */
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
