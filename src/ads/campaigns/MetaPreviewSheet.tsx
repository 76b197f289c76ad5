import { useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { IconButton } from '../../foundation/kit/IconButton';
import { LoadingState } from '../../foundation/kit/LoadState';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { TabPills } from '../../foundation/kit/TabPills';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import { describeError } from '../../foundation/requests/failures';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import { WebPage } from '../../platform/WebPage';
import { metaPreview } from '../pilotClient';
import type { TreeRow } from './treeRows';

/** The placements of an ad, with Meta's names for them. */
const PLACEMENTS = [
  { key: 'INSTAGRAM_STANDARD', text: 'IG Feed' },
  { key: 'INSTAGRAM_STORY', text: 'IG Story' },
  { key: 'INSTAGRAM_REELS', text: 'Reels' },
  { key: 'MOBILE_FEED_STANDARD', text: 'Facebook' },
  { key: 'FACEBOOK_STORY_MOBILE', text: 'FB Story' },
];

type Props = {
  /** The ad to preview; null closes the sheet. */
  ad: Pick<TreeRow, 'id' | 'name' | 'link'> | null;
  onClose: () => void;
};

/** Shows an ad as Meta renders it. The chosen placement is kept for the next ad. */
export function MetaPreviewSheet({ ad, onClose }: Props) {
  const [placement, setPlacement] = useState('INSTAGRAM_STANDARD');
  const { height } = useWindowDimensions();
  return (
    <BottomSheet visible={!!ad} onClose={onClose} style={{ height: height * 0.92 }}>
      <SheetHeader title={ad?.name ?? ''} subtitle="Meta ka asli preview" onClose={onClose}>
        {!!ad?.link && (
          <IconButton
            icon="external-link"
            label="Open what the ad leads to"
            size={40}
            onPress={() => void openOutsideLink(ad.link)}
          />
        )}
      </SheetHeader>
      <View style={styles.placements}>
        <TabPills tabs={PLACEMENTS} value={placement} onChange={setPlacement} />
      </View>
      <View style={styles.frame}>
        {ad && <Frame key={`${ad.id} ${placement}`} adId={ad.id} placement={placement} />}
      </View>
    </BottomSheet>
  );
}

/** Needs a `key` for each ad and placement, so that it never shows the preview of another one. */
function Frame({ adId, placement }: { adId: TreeRow['id']; placement: string }) {
  const [url, setUrl] = useState('');
  const [problem, setProblem] = useState('');
  useEffect(() => {
    metaPreview(adId, placement).then(setUrl, (error: unknown) =>
      setProblem(describeError(error, 'No preview in this placement.')),
    );
  }, [adId, placement]);
  if (problem) return <EmptyState icon="eye-off" text={problem} />;
  return url ? <WebPage label="Preview" source={{ url }} /> : <LoadingState />;
}

const styles = StyleSheet.create({
  placements: { paddingHorizontal: SCREEN_X, paddingVertical: 10 },
  frame: { flex: 1, backgroundColor: colors.surfaceMuted },
});
