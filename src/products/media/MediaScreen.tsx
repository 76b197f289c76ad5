import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showWarningAlert } from '../../foundation/alerts/alertStore';
import { usePageToast } from '../../foundation/alerts/usePageToast';
import { tileColumns } from '../../foundation/look/cardColumns';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { IconButton } from '../../foundation/kit/IconButton';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { LongList } from '../../foundation/kit/LongList';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { OutdatedStrip } from '../../foundation/kit/OutdatedStrip';
import { SearchBand } from '../../foundation/kit/SearchBand';
import { describeError } from '../../foundation/requests/failures';
import { colors, FLOATING_BUTTON_SPACE } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import { photos, type PickedFile } from '../../platform/photos';
import { ChoiceSheet } from '../editor/ChoiceSheet';
import { fetchMediaList, type MediaItem } from '../mediaClient';
import { MediaTile } from './MediaTile';
import { PhotoViewer } from './PhotoViewer';
import { libraryPhotos, uploadCameraPhoto, uploadChosenPhotos, usePhotoUploads } from './photoUploads';
import { UploadBanner } from './UploadBanner';

type Props = {
  /** Whether this page is the visible one. */
  active: boolean;
  onBack: () => void;
};

const MAX_LISTED = 120;
const MAX_PER_UPLOAD = 30;
const PHOTO_QUALITY = 0.85;

const SOURCES = [
  {
    value: 'camera',
    label: 'Take Photo with Camera',
    hint: 'Capture a fresh product shot',
    icon: 'camera' as const,
  },
  {
    value: 'phone',
    label: 'Choose from Gallery / Files',
    hint: `Select multiple photos or files (up to ${MAX_PER_UPLOAD})`,
    icon: 'image' as const,
  },
  { value: 'none', label: 'Cancel', icon: 'x' as const },
];

const idOf = ({ id }: MediaItem) => id;
const readLibrary = (search: string) => fetchMediaList(1, MAX_LISTED, search);

/** The media library page: shows, searches, uploads and deletes the store's pictures. */
export function MediaScreen({ active, onBack }: Props) {
  const [search, setSearch] = useState('');
  const page = usePageData({
    active,
    params: search,
    read: readLibrary,
    fallbackError: 'Could not load the media library.',
  });
  const { data: library, error, refresh } = page;
  const [isAdding, setAdding] = useState(false);
  const [openId, setOpenId] = useState<number | null>(null);
  const opened = library?.data.find(({ id }) => id === openId);
  const [toast, showToast] = usePageToast();

  const { finished } = usePhotoUploads();
  const [finishedBefore] = useState(finished);
  const reloadLibrary = useEffectEvent(refresh);
  useEffect(() => {
    if (finished > finishedBefore) reloadLibrary();
  }, [finished, finishedBefore]);

  async function add<T>(
    pick: () => Promise<T | null>,
    upload: (picked: T) => Promise<void>,
    fallbackError: string,
  ): Promise<void> {
    setAdding(false);
    haptics.medium();
    try {
      const picked = await pick();
      if (picked) void upload(picked);
    } catch (problem) {
      showToast('error', describeError(problem, fallbackError));
    }
  }

  async function take(): Promise<PickedFile | null> {
    if (await photos.requestPermission())
      return libraryPhotos.get('the media library', null, () => photos.takeFile(PHOTO_QUALITY));
    showWarningAlert(
      'Camera Permission Needed',
      'Please allow camera access in Android app settings to capture product photos.',
    );
    return null;
  }

  async function choose(): Promise<PickedFile[] | null> {
    const files = await photos.chooseFiles(PHOTO_QUALITY, MAX_PER_UPLOAD);
    return files.length ? files : null;
  }

  function addFrom(source: string): void {
    if (source === 'camera') void add(take, uploadCameraPhoto, 'Could not launch camera.');
    else if (source === 'phone') void add(choose, uploadChosenPhotos, 'Could not open photo library.');
    else setAdding(false);
  }

  const total = library?.total ?? 0;
  const draw = (item: MediaItem) => <MediaTile item={item} onOpen={setOpenId} />;
  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Store Media Gallery"
        subtitle={library && `${total} Photo${total === 1 ? '' : 's'} in library`}
        onBack={onBack}
      >
        <IconButton
          icon="plus"
          label="Add photos"
          size={40}
          iconSize={20}
          color={colors.white}
          background={colors.primary}
          onPress={() => {
            haptics.light();
            setAdding(true);
          }}
        />
      </MoneyHeader>
      <UploadBanner />
      <SearchBand value={search} onChange={setSearch} placeholder="Search by filename or title…" />
      {!!library && !page.isPreviousData && !!error && <OutdatedStrip error={error} onRetry={refresh} />}
      {library && !page.isPreviousData ? (
        <LongList
          items={library.data}
          keyOf={idOf}
          renderItem={draw}
          columns={tileColumns}
          scrollToTopKey={search}
          spaceBelow={FLOATING_BUTTON_SPACE}
          refreshing={page.refreshing}
          onRefresh={refresh}
          empty={
            <EmptyState
              icon="image"
              title="No photos found"
              text="Tap + to upload multiple photos to library"
            />
          }
        />
      ) : (
        <LoadingOrFailedState problem={error} loading="Loading store photos…" onRetry={refresh} />
      )}
      <ChoiceSheet
        visible={isAdding}
        title="Add Photos"
        subtitle="Choose where to upload images from"
        groups={[{ choices: SOURCES }]}
        onPick={addFrom}
        onClose={() => setAdding(false)}
      />
      {opened && (
        <PhotoViewer
          item={opened}
          onClose={() => setOpenId(null)}
          onDeleted={({ id }) =>
            page.change((now) => ({
              ...now,
              data: now.data.filter((one) => one.id !== id),
              total: Math.max(0, now.total - 1),
            }))
          }
          showToast={showToast}
        />
      )}
      {toast}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
});
