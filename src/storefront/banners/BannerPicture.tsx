import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { isVideoUrl } from '../../foundation/links/mediaUrl';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';

/** Some banners have no URL, only the number of a file in the media library. */
const isUrl = (image: string): boolean => !/^\d*$/.test(image);

type Props = { image: string; videoLabel?: string; style: StyleProp<ViewStyle> };

/** A banner's photo, or a play icon for a video. */
export const BannerPicture = ({ image, videoLabel = 'Video', style }: Props) => (
  <View style={[styles.picture, style, isVideoUrl(image) && styles.video]}>
    {isVideoUrl(image) ? (
      <>
        <Icon name="play-circle" size={24} color={colors.white} />
        <Text style={styles.word}>{videoLabel}</Text>
      </>
    ) : isUrl(image) ? (
      <Photo url={image} />
    ) : (
      <Icon name="image" size={24} color={colors.textFaint} />
    )}
  </View>
);

const styles = StyleSheet.create({
  picture: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  video: { backgroundColor: colors.text },
  word: { ...type.badge, color: colors.white },
});
