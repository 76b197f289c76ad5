import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { colors } from '../../foundation/tokens';
import { Photo } from '../../platform/Photo';

/** What the goods look like, across the top of their card. */
export function FoundPicture({ url }: { url: string | null | undefined }) {
  const { height } = useWindowDimensions();
  return (
    <View style={[styles.band, { height: height * 0.2 }]}>
      {url ? <Photo url={url} /> : <Icon name="package" size={44} color={colors.textFaint} />}
    </View>
  );
}

const styles = StyleSheet.create({
  band: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 16,
    backgroundColor: colors.surfaceMuted,
  },
});
