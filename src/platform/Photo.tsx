import { Image } from 'expo-image';
import { Image as PlainImage, StyleSheet } from 'react-native';
import { hasNativeModule } from './nativeLibrary';

export type PhotoProps = {
  url: string;
  /** Accessibility label. Screen readers skip a picture without one. */
  label?: string;
  /** Shows the whole picture instead of cropping it to fill its parent. */
  whole?: boolean;
  /** Loads before the other pictures. */
  first?: boolean;
  /** Called with the picture's size in pixels when it has loaded. */
  onLoad?: (size: { width: number; height: number }) => void;
  onError?: () => void;
};

/** Fills its parent with a picture, which is cached in memory and on the phone. */
export function Photo({ url, label, whole, first, onLoad, onError }: PhotoProps) {
  const fit = whole ? 'contain' : 'cover';
  const common = { accessibilityLabel: label, style: StyleSheet.absoluteFill, onError };
  if (!hasNativeModule('ExpoImage')) {
    return (
      <PlainImage
        {...common}
        source={{ uri: url }}
        resizeMode={fit}
        onLoad={({ nativeEvent }) => onLoad?.(nativeEvent.source)}
      />
    );
  }
  return (
    <Image
      {...common}
      source={url}
      // A list may reuse this view for another picture. The old picture must not stay while the new one loads.
      recyclingKey={url}
      contentFit={fit}
      cachePolicy="memory-disk"
      priority={first ? 'high' : 'normal'}
      onLoad={({ source }) => onLoad?.(source)}
    />
  );
}
