import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { MAX_LIST_WIDTH } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Hint } from '../../foundation/kit/Hint';
import { KpiStrip } from '../../foundation/kit/KpiStrip';
import { PageList } from '../../foundation/kit/PageList';
import { TabPills } from '../../foundation/kit/TabPills';
import { VideoModal } from '../../foundation/kit/VideoModal';
import { resolveMediaUrl } from '../../foundation/links/mediaUrl';
import { SCREEN_X, SECTION_Y } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import type { SectionProps } from '../sections';
import { LIVE } from '../StatusWord';
import { fetchWebReels, type Reel } from '../storefrontClient';
import { useItemForm } from '../useItemForm';
import { NewReelSheet } from './NewReelSheet';
import { ReelCard } from './ReelCard';
import { ReelSheet } from './ReelSheet';

const FILTERS = [
  { key: 'live', text: 'On Website' },
  { key: 'hidden', text: 'Hidden' },
  { key: 'all', text: 'All' },
] as const;

type Filter = (typeof FILTERS)[number]['key'];

const GAP = 10;
/** Screen width for each column of cards. There are always at least two columns. */
const WIDTH_PER_COLUMN = 195;

/** Lists the reels of the web store's home page. */
export function ReelsSection({ active, addKey, showToast }: SectionProps) {
  const list = usePageData({ active, read: fetchWebReels, fallbackError: 'Could not load reels' });
  const reels = list.data ?? [];
  const [filter, setFilter] = useState<Filter>('live');
  const [playing, setPlaying] = useState('');
  // An open form without a reel is the one for a new reel.
  const form = useItemForm<Reel | null>(addKey, () => null);
  const screen = useWindowDimensions();
  const columns = Math.max(2, Math.floor(screen.width / WIDTH_PER_COLUMN));
  const width = (Math.min(screen.width, MAX_LIST_WIDTH) - 2 * SCREEN_X - GAP * (columns - 1)) / columns;

  const live = reels.filter((reel) => reel.live);
  const own = reels.filter(({ isOwn }) => isOwn);
  const shown = { live, hidden: reels.filter((reel) => !reel.live), all: reels }[filter];
  const rows = Array.from({ length: Math.ceil(shown.length / columns) }, (_, nth) =>
    shown.slice(nth * columns, (nth + 1) * columns),
  );

  const figure = (count: number): string => (list.data ? String(count) : '–');
  const sheet = { showToast, onClose: form.close };
  return (
    <>
      <PageList
        {...list.listProps}
        head={
          <View style={styles.head}>
            <KpiStrip
              items={[
                { label: 'On Website', value: figure(live.length), tone: LIVE },
                { label: 'Hidden', value: figure(reels.length - live.length) },
                { label: 'Shop Reels', value: figure(own.length) },
              ]}
            />
            <Hint text="The website shows the Instagram scheduler's videos first (newest 30), then the shop reels added here. Tap a reel to play it, hide it or bring it back." />
            <TabPills tabs={[...FILTERS]} value={filter} onChange={setFilter} />
          </View>
        }
        items={
          list.data &&
          (rows.length
            ? rows.map((row) => (
                <View key={row[0]!.key} style={styles.row}>
                  {row.map((reel) => (
                    <ReelCard
                      key={reel.key}
                      width={width}
                      reel={reel}
                      onOpen={() => form.edit(reel)}
                      onPlay={() => setPlaying(resolveMediaUrl(reel.video))}
                    />
                  ))}
                </View>
              ))
            : [
                <EmptyState
                  key="none"
                  icon="film"
                  text={filter === 'hidden' ? 'No hidden reels' : 'No reels on the website yet'}
                />,
              ])
        }
      />
      {form.open?.item && (
        <ReelSheet key={form.open.nth} reel={form.open.item} own={own} onChanged={list.reload} {...sheet} />
      )}
      {form.open && !form.open.item && (
        <NewReelSheet
          key={form.open.nth}
          place={own.length}
          onChanged={() => {
            setFilter('live');
            void list.reload();
          }}
          {...sheet}
        />
      )}
      <VideoModal url={playing} onClose={() => setPlaying('')} />
    </>
  );
}

const styles = StyleSheet.create({
  head: { gap: SECTION_Y },
  row: { flexDirection: 'row', gap: GAP, marginTop: GAP },
});
