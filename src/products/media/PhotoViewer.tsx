import { StatusBar, StyleSheet, View } from 'react-native';
import { showQuestionAlert, type ToastType } from '../../foundation/alerts/alertStore';
import { Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { Modal } from '../../foundation/kit/Modal';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { isVideoUrl } from '../../foundation/links/mediaUrl';
import { describeError } from '../../foundation/requests/failures';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { clipboard } from '../../platform/clipboard';
import { Photo } from '../../platform/Photo';
import { deleteMedia, type MediaItem } from '../mediaClient';

type Props = {
  item: MediaItem;
  onClose: () => void;
  onDeleted: (item: MediaItem) => void;
  showToast: (type: ToastType, message: string) => void;
};

/** Full-screen view of a picture in the media library. */
export function PhotoViewer({ item, onClose, onDeleted, showToast }: Props) {
  const { id, url, filename, file_size, usage_count } = item;
  const insets = useInsets();
  const { running, start } = useNamedLock(`delete photo ${id}`);

  const copy = (): Promise<void> =>
    clipboard.copy(url).then(
      () => showToast('info', 'Image link copied to clipboard!'),
      () => showToast('error', 'Could not copy the link.'),
    );

  const remove = (): Promise<void> =>
    start(async () => {
      try {
        await deleteMedia(id);
      } catch (error) {
        return showToast('error', describeError(error, 'Could not delete image.'));
      }
      onDeleted(item);
      showToast('success', 'Photo deleted successfully.');
    });

  function askToDelete(): void {
    const usage = usage_count && ` It is shown in ${usage_count} ${usage_count > 1 ? 'places' : 'place'}.`;
    showQuestionAlert(
      'Delete Photo',
      `Are you sure you want to permanently delete this photo from the media library?${usage || ''}`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Delete', style: 'destructive', onPress: () => void remove() },
      ],
    );
  }

  return (
    <Modal transparent animationType="fade" onRequestClose={onClose}>
      <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <StatusBar barStyle="light-content" />
        <View style={styles.head}>
          <View style={styles.words}>
            <Text accessibilityRole="header" numberOfLines={1} style={styles.title}>
              {filename || 'Photo Details'}
            </Text>
            <Text style={styles.note}>
              ID #{id}
              {file_size > 0 && ` · ${(file_size / 1024).toFixed(1)} KB`}
            </Text>
          </View>
          <IconButton icon="x" label="Close" size={40} {...ON_DARK} onPress={onClose} />
        </View>
        <View style={styles.picture}>
          {isVideoUrl(url) ? (
            <Icon name="film" size={60} color={colors.textFaint} />
          ) : (
            <Photo url={url} label={filename} whole />
          )}
        </View>
        <View style={styles.foot}>
          <SoftButton
            icon="link"
            text="Copy Link"
            {...ON_DARK}
            style={styles.button}
            onPress={() => void copy()}
          />
          <SoftButton
            icon="trash-2"
            text="Delete"
            color={colors.white}
            background={colors.danger}
            busy={running}
            style={styles.button}
            onPress={askToDelete}
          />
        </View>
      </View>
    </Modal>
  );
}

const ON_DARK = { color: colors.white, background: colors.glass };

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: SCREEN_X },
  words: { flex: 1, gap: 2 },
  title: { ...type.title, color: colors.white },
  note: { ...type.label, color: colors.textOnDark },
  picture: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  foot: { flexDirection: 'row', gap: 12, padding: SCREEN_X },
  button: { flex: 1, height: 48, borderRadius: radius.sm },
});
