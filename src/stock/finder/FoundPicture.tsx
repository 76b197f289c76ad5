import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { productInitials } from '../../catalogue/itemLabel';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, fonts, radius } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';

type Props = {
  url: string | null | undefined;
  /** Its initials are shown if there is no picture. */
  name?: string;
};

export function FoundPicture({ url, name }: Props) {
  const { height } = useWindowDimensions();
  return (
    <View style={[styles.band, { height: height * 0.2 }]}>
      {url ? (
        <Photo url={url} />
      ) : name ? (
        <Text style={styles.initials}>{productInitials(name)}</Text>
      ) : (
        <Icon name="package" size={44} color={colors.textFaint} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  band: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: radius.md,
    backgroundColor: colors.surfaceMuted,
  },
  // Large, because they take the place of a picture.
  initials: { fontFamily: fonts.displayBold, fontSize: 48, color: colors.textMuted },
});
