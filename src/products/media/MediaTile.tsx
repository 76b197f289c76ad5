import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { isVideoUrl } from '../../foundation/links/mediaUrl';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { Photo } from '../../platform/Photo';
import type { MediaItem } from '../mediaClient';

type Props = { item: MediaItem; onOpen: (id: number) => void };

/** A picture of the media library, with the number of records that use it. */
export const MediaTile = memo(function MediaTile({ item, onOpen }: Props) {
  const { id, url, filename, usage_count } = item;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={filename}
      onPress={() => {
        haptics.selection();
        onOpen(id);
      }}
      style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
    >
      {isVideoUrl(url) ? <Icon name="film" size={26} color={colors.textMuted} /> : <Photo url={url} />}
      {usage_count > 0 && (
        <View style={styles.pill}>
          <Text style={styles.linked}>{usage_count} linked</Text>
        </View>
      )}
    </Pressable>
  );
});

const styles = StyleSheet.create({
  tile: {
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  pressed: { opacity: 0.8 },
  pill: {
    position: 'absolute',
    left: 6,
    bottom: 6,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: radius.field,
    backgroundColor: colors.shade,
  },
  linked: { ...type.mark, color: colors.white },
});
