import { View } from 'react-native';
import { Icon } from '../../../foundation/kit/Icon';
import { Text } from '../../../foundation/kit/Text';
import { productStyles } from '../../productStyles';
import { colors } from '../../../foundation/look/tokens';

/** Shown in place of a video in lists of pictures. */
export const VideoPlaceholder = () => (
  <View style={productStyles.videoTileFace}>
    <Icon name="film" size={20} color={colors.white} />
    <Text style={productStyles.gradeBadgeThumbText}>Video</Text>
  </View>
);
