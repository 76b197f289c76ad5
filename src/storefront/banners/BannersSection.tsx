import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Hint } from '../../foundation/kit/Hint';
import { PageList } from '../../foundation/kit/PageList';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { VideoModal } from '../../foundation/kit/VideoModal';
import { isVideoUrl } from '../../foundation/links/mediaUrl';
import { describeError } from '../../foundation/requests/failures';
import { colors, radius, SECTION_Y, type } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import { movable, MoveButtons, withRowMoved } from '../MoveButtons';
import type { SectionProps } from '../sections';
import { StatusWord } from '../StatusWord';
import type { Banner } from '../storefrontClient';
import { useItemForm } from '../useItemForm';
import {
  type BannerPage,
  fetchBannersAfterReorder,
  groupBannersByPage,
  queueBannerOrder,
} from './bannerOrder';
import { BannerPicture } from './BannerPicture';
import { BannerSheet } from './BannerSheet';

/** Lists the web store's banners by the page that shows them. */
export function BannersSection({ active, addKey, showToast }: SectionProps) {
  const list = usePageData({
    active,
    read: fetchBannersAfterReorder,
    fallbackError: 'Could not load banners',
  });
  const { banners = [], pages = [] } = list.data ?? {};
  const [playing, setPlaying] = useState('');
  const form = useItemForm<Banner>(addKey, () => ({
    id: 0,
    page: 0,
    title: '',
    desc: '',
    image: '',
    link: '/shop',
    place: banners.filter(({ page }) => !page).length,
    live: true,
    color: '',
  }));

  function move(page: BannerPage, place: number, by: -1 | 1): void {
    const ids = withRowMoved(page.banners, place, by).map(({ id }) => id);
    list.change((now) => ({
      ...now,
      banners: now.banners.map((banner) =>
        banner.page === page.id ? { ...banner, place: ids.indexOf(banner.id) } : banner,
      ),
    }));
    queueBannerOrder(ids)
      .catch((error: unknown) => showToast('error', describeError(error, 'Could not reorder')))
      // Reload, because the change above cancelled any reload in progress, such as one after a banner was
      // saved.
      .then(list.reload);
  }

  const panels = groupBannersByPage(banners, pages).map((page) => (
    <Panel key={page.id} title={`${page.name} · ${page.banners.length}`} style={styles.panel}>
      {page.banners.map((banner, place) => {
        const { id, image, live, link } = banner;
        const isVideo = isVideoUrl(image);
        const title = banner.title || (isVideo ? 'Video banner' : 'Photo banner');
        return (
          <View key={id} style={movable}>
            {isVideo && (
              <Pressable
                accessibilityRole="button"
                accessibilityLabel={`Play ${title}`}
                onPress={() => setPlaying(image)}
              >
                <BannerPicture image={image} style={styles.picture} />
              </Pressable>
            )}
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={`Edit ${title}`}
              onPress={() => {
                haptics.selection();
                form.edit(banner);
              }}
              style={({ pressed }) => [styles.open, pressed && styles.pressed]}
            >
              {!isVideo && <BannerPicture image={image} style={styles.picture} />}
              <View style={styles.texts}>
                <Text numberOfLines={2} style={styles.title}>
                  {title}
                </Text>
                <Text numberOfLines={1} style={styles.link}>
                  Opens {link}
                </Text>
                <StatusWord on={live} />
              </View>
            </Pressable>
            <MoveButtons
              name={title}
              place={place}
              count={page.banners.length}
              onMove={(by) => move(page, place, by)}
            />
          </View>
        );
      })}
    </Panel>
  ));

  return (
    <>
      <PageList
        {...list.listProps}
        head={
          <Hint text="The big slides at the top of the website. A photo, or a short video that plays silently on loop. Tap a banner to change it; ▲ ▼ sets the order." />
        }
        items={
          list.data &&
          (panels.length
            ? panels
            : [<EmptyState key="none" icon="image" text="No banners yet — tap + Banner" />])
        }
      />
      {form.open && (
        <BannerSheet
          key={form.open.nth}
          banner={form.open.item}
          pages={pages}
          showToast={showToast}
          onClose={form.close}
          onChanged={list.reload}
        />
      )}
      <VideoModal url={playing} onClose={() => setPlaying('')} />
    </>
  );
}

const styles = StyleSheet.create({
  panel: { marginTop: SECTION_Y },
  open: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: radius.field },
  pressed: { backgroundColor: colors.surfaceSoft },
  picture: { width: 104, height: 62 },
  texts: { flex: 1, gap: 2 },
  title: { ...type.labelStrong, color: colors.text },
  link: { ...type.label, color: colors.textMuted },
});
