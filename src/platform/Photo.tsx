import { Image } from 'expo-image';
import { Image as PlainImage, StyleSheet } from 'react-native';
import { hasLibrary } from './nativeLibrary';

export type PhotoProps = {
  url: string;
  /** What a screen reader says; without it the picture is decoration. */
  label?: string;
  /** Shows all of the picture, where it would otherwise fill its place to the edges. */
  whole?: boolean;
  /** Comes before all others that are still being fetched. */
  first?: boolean;
  /** The picture is there; hears how large it is. */
  onLoad?: (size: { width: number; height: number }) => void;
  onError?: () => void;
};

/** Fills its parent with a picture, which is kept in memory and on the phone. */
export function Photo({ url, label, whole, first, onLoad, onError }: PhotoProps) {
  const fit = whole ? 'contain' : 'cover';
  const common = { accessibilityLabel: label, style: StyleSheet.absoluteFill, onError };
  if (!hasLibrary('ExpoImage')) {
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
      // A view that is used again for another picture must not show the old one meanwhile.
      recyclingKey={url}
      contentFit={fit}
      cachePolicy="memory-disk"
      priority={first ? 'high' : 'normal'}
      onLoad={({ source }) => onLoad?.(source)}
    />
  );
}
