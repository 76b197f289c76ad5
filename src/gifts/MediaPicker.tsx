import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { label } from '../foundation/look/formStyles';
import { Hint } from '../foundation/kit/Hint';
import { InlineError } from '../foundation/kit/InlineError';
import { SideBySide } from '../foundation/kit/SideBySide';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors } from '../foundation/look/tokens';
import { GiftMediaTile } from './GiftMediaTile';
import { countMedia, type GiftMediaForm, MAX_GIFT_PHOTOS } from './useGiftMedia';

/** Shows a gift page's photos and video, with buttons to add and remove them. */
export function MediaPicker({ media, uploading, problem, pick, remove }: GiftMediaForm) {
  const videos = countMedia(media, 'video');
  return (
    <View style={styles.picker}>
      <View>
        <Text style={label}>Photos and Video</Text>
        <Hint
          text={`Photos ${countMedia(media, 'image')}/${MAX_GIFT_PHOTOS} · Video ${videos}/1 (2 min, max 100 MB)`}
        />
      </View>
      <SideBySide>
        <SoftButton
          icon="image"
          text="Add Photos"
          disabled={!!uploading}
          onPress={() => void pick('image')}
        />
        <SoftButton
          icon="video"
          text="Add Video"
          disabled={!!uploading || videos > 0}
          onPress={() => void pick('video')}
        />
      </SideBySide>
      {uploading && (
        <View style={styles.uploading} accessibilityRole="progressbar">
          <ActivityIndicator size="small" color={colors.primary} />
          <Hint text={uploading === 'video' ? 'Uploading video…' : 'Uploading photo…'} />
        </View>
      )}
      <InlineError text={problem} />
      {!media.length && !uploading && (
        <Hint text="None added — the shop's default photos and video will show." />
      )}
      {media.length > 0 && (
        <View style={styles.tiles}>
          {media.map((one, place) => (
            <GiftMediaTile key={one.id} media={one} place={place + 1} onRemove={() => remove(one)} />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  picker: { gap: 10 },
  uploading: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', margin: -4 },
});
