import { StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { Text } from '../foundation/kit/Text';
import { resolveMediaUrl } from '../foundation/links/mediaUrl';
import { num } from '../foundation/texts/numbers';
import { colors, radius, type } from '../foundation/look/tokens';
import { Photo } from '../platform/Photo';
import type { GiftMedia } from './giftClient';

function captionOf({ type, dur, by }: GiftMedia, place: number): string {
  const seconds = num(dur);
  const what = type === 'image' ? `Photo ${place}` : seconds ? `Video ${seconds}s` : 'Video';
  return by === 'buyer' ? `${what} · Buyer` : what;
}

type Props = { media: GiftMedia; place: number; onRemove: () => void };

/** One photo or video of a gift page. Three tiles fit side by side. */
export function GiftMediaTile({ media, place, onRemove }: Props) {
  const caption = captionOf(media, place);
  const picture = resolveMediaUrl(media.type === 'video' ? media.poster : media.url);
  return (
    <View style={styles.cell}>
      <View style={styles.tile}>
        {picture ? <Photo url={picture} /> : <Icon name="film" size={24} color={colors.white} />}
        <Text numberOfLines={1} style={styles.caption}>
          {caption}
        </Text>
        <View style={styles.remove}>
          <IconButton
            icon="x"
            label={`Remove ${caption}`}
            size={30}
            iconSize={16}
            color={colors.white}
            background={colors.shade}
            onPress={onRemove}
          />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  cell: { width: '33.333%', padding: 4 },
  tile: {
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.text,
  },
  caption: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: 8,
    paddingVertical: 3,
    ...type.badge,
    color: colors.white,
    backgroundColor: colors.shade,
  },
  remove: { position: 'absolute', top: 5, right: 5 },
});
