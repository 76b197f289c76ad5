import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { colors } from '../foundation/tokens';
import { Photo } from '../platform/Photo';

type Props = {
  of: { image_url?: string | null; emoji?: string };
  /** Stands in where there is neither a photo nor the product's own emoji. */
  fallback?: string;
  size: number;
  style?: StyleProp<ViewStyle>;
};

/** A product's photo in a rounded square, else its emoji. */
export function ProductPicture({ of, fallback = '🥜', size, style }: Props) {
  return (
    <View style={[styles.box, { width: size, height: size, borderRadius: size / 4 }, style]}>
      {of.image_url ? (
        <Photo url={of.image_url} />
      ) : (
        <Text style={{ fontSize: size * 0.5 }}>{of.emoji || fallback}</Text>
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
