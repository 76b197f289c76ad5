import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Hint } from '../../../foundation/kit/Hint';
import { type FeatherName, Icon } from '../../../foundation/kit/Icon';
import { Panel } from '../../../foundation/kit/Panel';
import { ScrollRow } from '../../../foundation/kit/ScrollRow';
import { SideBySide } from '../../../foundation/kit/SideBySide';
import { SoftButton } from '../../../foundation/kit/SoftButton';
import { Text } from '../../../foundation/kit/Text';
import { TightText } from '../../../foundation/kit/TightText';
import { isVideoUrl } from '../../../foundation/links/mediaUrl';
import { describeError } from '../../../foundation/requests/failures';
import { colors, type } from '../../../foundation/look/tokens';
import { haptics } from '../../../platform/haptics';
import { Photo } from '../../../platform/Photo';
import { chooseVideo } from '../../media/chooseVideo';
import { productStyles } from '../../productStyles';
import { useProductEditor } from '../editorContext';
import { photosBesideCover, withoutPhoto } from './formPhotos';
import { VideoPlaceholder } from './VideoPlaceholder';

/** The photos of a product, the cover first, with buttons to add more. */
export function PhotosCard() {
  const { session, state, openPhotoPicker, showToast } = useProductEditor();
  const { form, isUploadingVideo } = state;
  const nameOfGrade = (key: string, fallback = ''): string =>
    form.grades.find((grade) => grade.key === key)?.name ?? fallback;

  async function addVideo(): Promise<void> {
    haptics.light();
    try {
      const video = await chooseVideo();
      if (!video) return;
      showToast('info', 'Video upload ho raha hai...');
      await session.addVideo(video);
      showToast('success', 'Video gallery mein jud gaya. Save dabaiye.');
    } catch (error) {
      showToast('error', describeError(error, 'Video upload nahi hua. Dobara try kariye.'));
    }
  }

  return (
    <Panel title="Product Photos">
      <Hint text="Tap any photo to make it Primary Cover" />
      <ScrollRow contentContainerStyle={styles.strip}>
        {!!form.cover && (
          <Tile url={form.cover} name="the cover" isCover onRemove={() => session.change({ cover: '' })} />
        )}
        {photosBesideCover(form).map(({ key, url, grade, gradeName }) => (
          <Tile
            key={key}
            url={url}
            name={isVideoUrl(url) ? 'a video' : 'a photo'}
            grade={nameOfGrade(grade, gradeName)}
            onPress={() => {
              if (isVideoUrl(url))
                return showToast(
                  'info',
                  'Video website ke product page pe chalega. Cover sirf photo ho sakti hai.',
                );
              haptics.selection();
              session.change({ cover: url });
            }}
            onRemove={() => session.updateForm((now) => withoutPhoto(now, url))}
          />
        ))}
        <AddTile icon="plus" text="Add Photo" onPress={() => openPhotoPicker('source')} />
        <AddTile
          icon="film"
          text={isUploadingVideo ? 'Uploading' : 'Add Video'}
          busy={isUploadingVideo}
          onPress={() => void addVideo()}
        />
      </ScrollRow>
      <SideBySide>
        <SoftButton
          icon="camera"
          text="Camera"
          style={styles.source}
          onPress={() => openPhotoPicker('camera')}
        />
        <SoftButton
          icon="image"
          text="Gallery"
          style={styles.source}
          onPress={() => openPhotoPicker('phone')}
        />
        <SoftButton
          icon="grid"
          text="Library"
          style={styles.source}
          onPress={() => openPhotoPicker('library')}
        />
      </SideBySide>
    </Panel>
  );
}

type TileProps = {
  url: string;
  /** Description for screen readers. */
  name: string;
  isCover?: boolean;
  /** Name of the grade in the picture. */
  grade?: string;
  /** Missing for the cover, because pressing a photo makes it the cover. */
  onPress?: () => void;
  onRemove: () => void;
};

function Tile({ url, name, isCover = false, grade, onPress, onRemove }: TileProps) {
  const { session, state } = useProductEditor();
  const upload = state.uploads[url];
  const failed = upload === 'failed';
  return (
    <View>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={failed ? `Upload ${name} again` : isCover ? 'Cover photo' : `Show ${name} first`}
        disabled={!failed && !onPress}
        onPress={failed ? () => void session.retryPhoto(url) : onPress}
        style={({ pressed }) => [productStyles.stripPhotoTile, styles.tile, pressed && { opacity: 0.7 }]}
      >
        {isVideoUrl(url) ? <VideoPlaceholder /> : <Photo url={url} />}
        {upload && (
          <View style={styles.upload}>
            {failed ? (
              <>
                <Icon name="alert-triangle" size={18} color={colors.white} />
                <TightText style={styles.again}>Try again</TightText>
              </>
            ) : (
              <ActivityIndicator color={colors.white} />
            )}
          </View>
        )}
        {isCover && (
          <View style={productStyles.coverStarBadge}>
            <Icon name="star" size={8} color={colors.white} />
            <TightText style={productStyles.coverStarText}>COVER</TightText>
          </View>
        )}
        {!!grade && (
          <View style={productStyles.gradeBadgeThumb}>
            <Text numberOfLines={1} style={productStyles.gradeBadgeThumbText}>
              {grade}
            </Text>
          </View>
        )}
      </Pressable>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Remove ${name}`}
        hitSlop={10}
        onPress={onRemove}
        style={productStyles.stripDeleteBtn}
      >
        <Icon name="x" size={10} color={colors.white} />
      </Pressable>
    </View>
  );
}

type AddProps = { icon: FeatherName; text: string; busy?: boolean; onPress: () => void };

const AddTile = ({ icon, text, busy = false, onPress }: AddProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={text}
    aria-busy={busy}
    disabled={busy}
    onPress={onPress}
    style={({ pressed }) => [
      productStyles.stripPhotoTile,
      productStyles.stripAddTile,
      styles.add,
      pressed && { opacity: 0.7 },
    ]}
  >
    {busy ? (
      <ActivityIndicator color={colors.primary} />
    ) : (
      <Icon name={icon} size={18} color={colors.primary} />
    )}
    <TightText style={styles.addText}>{text}</TightText>
  </Pressable>
);

const styles = StyleSheet.create({
  strip: { gap: 10, paddingVertical: 12 },
  tile: { overflow: 'hidden' },
  upload: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    backgroundColor: colors.shade,
  },
  again: { ...type.mark, color: colors.white },
  add: { alignItems: 'center', justifyContent: 'center', gap: 4 },
  addText: { ...type.mark, color: colors.primary },
  // Leaves room for the whole word on a phone that is 360 wide.
  source: { paddingHorizontal: 4 },
});
