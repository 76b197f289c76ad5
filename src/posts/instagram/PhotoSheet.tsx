import { Pressable, StyleSheet, View } from 'react-native';
import { useForm } from '../../foundation/forms/useForm';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { Hint } from '../../foundation/kit/Hint';
import { Icon } from '../../foundation/kit/Icon';
import { InlineLoadState } from '../../foundation/kit/InlineLoadState';
import { colors, radius } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import { Photo } from '../../platform/Photo';
import { fetchProductImages, type InstagramPost } from './instagramClient';
import { instagramPictureUrl } from './postRules';

type Props = { post: InstagramPost; onClose: () => void; onApply: (url: string) => void };

/** Form to choose another photo for a post, from those of its product and of the shop. */
export function PhotoSheet({ post, onClose, onApply }: Props) {
  const own = instagramPictureUrl({ ...post, cover: '' });
  const form = useForm({ draftKey: `photo of post ${post.id}`, record: { chosen: own }, readLatest: null });
  const { chosen } = form.now;
  const { data, error, retry } = usePageData({
    active: true,
    read: () => fetchProductImages(post.productId),
    fallbackError: 'Could not load the photos.',
  });
  const photos = [...new Set([own, ...(data ?? [])])].filter(Boolean);
  return (
    <FormSheet
      form={form}
      title="Choose Post Image"
      subtitle={post.product}
      submitLabel="Apply Selected Photo"
      disabled={!chosen}
      onClose={onClose}
      onSubmit={() => form.drop(() => onApply(chosen))}
    >
      <View style={styles.grid} accessibilityRole="radiogroup">
        {photos.map((url, nth) => (
          <Pressable
            key={url}
            accessibilityRole="radio"
            accessibilityLabel={`Photo ${nth + 1}`}
            aria-checked={url === chosen}
            onPress={() => {
              haptics.selection();
              form.change({ chosen: url });
            }}
            style={[styles.photo, url === chosen && styles.chosen]}
          >
            <Photo url={url} />
            {url === chosen && (
              <View style={styles.check}>
                <Icon name="check" size={14} color={colors.white} />
              </View>
            )}
          </Pressable>
        ))}
      </View>
      {!data && <InlineLoadState problem={error} loading="Loading photos..." onRetry={retry} />}
      {data && !photos.length && <Hint text="No alternative gallery photos found." />}
    </FormSheet>
  );
}

const styles = StyleSheet.create({
  // Stretched to the height of their row, the photos would have none: they fill their tiles, which have no other content.
  grid: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: 8 },
  photo: {
    width: '31.5%',
    aspectRatio: 1,
    borderWidth: 3,
    borderColor: 'transparent',
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  chosen: { borderColor: colors.primary },
  check: {
    position: 'absolute',
    top: 4,
    right: 4,
    padding: 4,
    borderRadius: radius.sm,
    backgroundColor: colors.primary,
  },
});
