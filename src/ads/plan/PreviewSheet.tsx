import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { TabPills } from '../../foundation/kit/TabPills';
import { colors, radius, SCREEN_X } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import { adSiteName } from './adLook';
import { AdMockup, type MetaPlacement } from './AdMockup';
import type { PlannedAd, PlannedSearch } from './planRecords';
import { hasOnlyPosts } from './planRules';
import { SearchMockup } from './SearchMockup';

type Placement = MetaPlacement | 'google';

/** The placements in which a plan's ads can run. */
function placementsOf(ads: PlannedAd[], google: PlannedSearch | null): { key: Placement; text: string }[] {
  return [
    ...(ads.length
      ? ([
          { key: 'ig_feed', text: 'IG Feed' },
          { key: 'ig_story', text: 'Story' },
          { key: 'ig_reels', text: 'Reels' },
        ] as const)
      : []),
    ...(hasOnlyPosts({ ads }) ? [] : [{ key: 'fb_feed', text: 'Facebook' } as const]),
    ...(google?.enabled ? [{ key: 'google', text: 'Google' } as const] : []),
  ];
}

type Props = {
  ads: PlannedAd[];
  google: PlannedSearch | null;
  /** Index of the ad that is shown first. */
  start: number;
  onClose: () => void;
};

/** Previews the ads of a plan in all their placements. */
export function PreviewSheet({ ads, google, start, onClose }: Props) {
  const { height } = useWindowDimensions();
  const placements = placementsOf(ads, google);
  const [placement, setPlacement] = useState<Placement>(placements[0]?.key ?? 'ig_feed');
  const [adIndex, setAdIndex] = useState(start);
  const ad = ads[adIndex] ?? ads.at(-1);
  const isDark = placement === 'ig_story' || placement === 'ig_reels';
  return (
    <BottomSheet visible onClose={onClose} style={{ height: height * 0.94 }}>
      <SheetHeader
        title="Preview — Har Jagah"
        subtitle="Live hone ke baad Meta thoda alag crop kar sakta hai."
        onClose={onClose}
      />
      <View style={styles.choices}>
        <TabPills tabs={placements} value={placement} onChange={setPlacement} />
        {placement !== 'google' && ads.length > 1 && (
          <ScrollRow contentContainerStyle={styles.strip}>
            {ads.map((one, nth) => (
              <Pressable
                key={one.key}
                accessibilityRole="button"
                accessibilityLabel={one.productName || `Ad ${nth + 1}`}
                aria-selected={one === ad}
                onPress={() => setAdIndex(nth)}
                style={[styles.thumb, one === ad && styles.thumbOn]}
              >
                {!!one.image && <Photo url={one.image} />}
              </Pressable>
            ))}
          </ScrollRow>
        )}
      </View>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.stage}>
        <View style={[styles.phone, isDark && styles.dark]}>
          {placement === 'google'
            ? google && <SearchMockup search={google} site={adSiteName(ad)} />
            : ad && <AdMockup key={ad.key} ad={ad} placement={placement} />}
        </View>
      </ScrollView>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  choices: { gap: 10, paddingHorizontal: SCREEN_X, paddingVertical: 10 },
  strip: { gap: 8 },
  thumb: {
    width: 52,
    height: 52,
    borderWidth: 2,
    borderColor: 'transparent',
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.border,
    opacity: 0.7,
  },
  thumbOn: { borderColor: colors.text, opacity: 1 },
  scroll: { flex: 1, backgroundColor: colors.surfaceMuted },
  stage: { alignItems: 'center', paddingVertical: 16 },
  phone: {
    borderWidth: 8,
    borderColor: colors.text,
    borderRadius: radius.lg,
    overflow: 'hidden',
    backgroundColor: colors.surface,
  },
  dark: { backgroundColor: colors.night },
});
