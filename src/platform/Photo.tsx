import { Image } from 'expo-image';
import { StyleSheet } from 'react-native';

type Props = { url: string };

/** Fills its parent with a picture, which is kept in memory and on the phone. */
export const Photo = ({ url }: Props) => (
  <Image
    source={url}
    // A view that is used again for another picture must not show the old one meanwhile.
    recyclingKey={url}
    style={StyleSheet.absoluteFill}
    contentFit="cover"
    cachePolicy="memory-disk"
  />
);
