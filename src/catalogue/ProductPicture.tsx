import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { responsiveImageSize } from '../foundation/look/tablet';
import { colors } from '../foundation/look/tokens';
import { Photo } from '../platform/Photo';

type Props = {
  of: { image_url?: string | null; emoji?: string };
  /** Emoji shown when the product has neither a photo nor an emoji of its own. */
  fallback?: string;
  size: number;
  style?: StyleProp<ViewStyle>;
};

/** A product's photo in a rounded square, else its emoji. */
export function ProductPicture({ of, fallback = '🥜', size, style }: Props) {
  const side = responsiveImageSize(size);
  return (
    <View style={[styles.box, { width: side, height: side, borderRadius: side / 4 }, style]}>
      {of.image_url ? (
        <Photo url={of.image_url} />
      ) : (
        <Text style={{ fontSize: side * 0.5 }}>{of.emoji || fallback}</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
});
