import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { resolveMediaUrl } from '../../foundation/links/mediaUrl';
import { colors } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';

type Props = { cover: string; style?: StyleProp<ViewStyle>; children?: React.ReactNode };

/** A reel's cover picture, or a dark placeholder. */
export const ReelCover = ({ cover, style, children }: Props) => (
  <View style={[styles.cover, !cover && styles.none, style]}>
    {cover ? <Photo url={resolveMediaUrl(cover)} /> : <Icon name="film" size={30} color={colors.textFaint} />}
    {children}
  </View>
);

const styles = StyleSheet.create({
  cover: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  none: { backgroundColor: colors.slate },
});
