import { useState } from 'react';
import { FlatList, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { BottomSheet } from '../../../foundation/kit/BottomSheet';
import { EmptyState } from '../../../foundation/kit/EmptyState';
import { LoadingOrFailedState } from '../../../foundation/kit/LoadState';
import { SearchBand } from '../../../foundation/kit/SearchBand';
import { SheetHeader } from '../../../foundation/kit/SheetHeader';
import { isVideoUrl } from '../../../foundation/links/mediaUrl';
import { colors, radius, SCREEN_X } from '../../../foundation/look/tokens';
import { usePageData } from '../../../foundation/data/usePageData';
import { searchByWords } from '../../../foundation/texts/wordSearch';
import { haptics } from '../../../platform/haptics';
import { Photo } from '../../../platform/Photo';
import { fetchMediaList } from '../../mediaClient';
import { productStyles } from '../../productStyles';
import { VideoPlaceholder } from './VideoPlaceholder';

type Props = { visible: boolean; onPick: (url: string) => void; onClose: () => void };

const COLUMNS = 4;
const MAX_LISTED = 120;

/** Lets staff choose one of the newest pictures and videos in the media library. */
export function MediaSheet({ visible, onPick, onClose }: Props) {
  const { height } = useWindowDimensions();
  return (
    <BottomSheet visible={visible} onClose={onClose} style={{ height: height * 0.8 }}>
      <SheetHeader
        title="Store Media Library"
        subtitle="Tap a photo to attach to this product"
        onClose={onClose}
      />
      <Library onPick={onPick} />
    </BottomSheet>
  );
}

function Library({ onPick }: Pick<Props, 'onPick'>) {
  const [search, setSearch] = useState('');
  const { data, error, retry } = usePageData({
    active: true,
    read: () => fetchMediaList(1, MAX_LISTED),
    fallbackError: 'The media library could not be read.',
  });
  const found = data && searchByWords(data.data, search, ({ filename }) => [filename]);
  return (
    <>
      <SearchBand value={search} onChange={setSearch} placeholder="Search store media…" />
      {found ? (
        <FlatList
          data={found}
          numColumns={COLUMNS}
          keyExtractor={({ id }) => String(id)}
          initialNumToRender={24}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.grid}
          ListEmptyComponent={<EmptyState icon="image" text="No photo of that name" />}
          renderItem={({ item: { url, filename } }) => (
            <View style={productStyles.sheetPhotoTile}>
              <Pressable
                accessibilityRole="button"
                accessibilityLabel={filename}
                onPress={() => {
                  haptics.selection();
                  onPick(url);
                }}
                style={({ pressed }) => [styles.tile, pressed && { opacity: 0.7 }]}
              >
                {isVideoUrl(url) ? <VideoPlaceholder /> : <Photo url={url} />}
              </Pressable>
            </View>
          )}
        />
      ) : (
        <LoadingOrFailedState problem={error} onRetry={retry} />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  grid: { paddingHorizontal: SCREEN_X - 3, paddingBottom: 12 },
  tile: {
    flex: 1,
    margin: 3,
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
});
