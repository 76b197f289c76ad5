import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showQuestionAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { SHOP_HANDLE } from '../../foundation/config';
import { BigButton } from '../../foundation/kit/BigButton';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Hint } from '../../foundation/kit/Hint';
import { KpiRows } from '../../foundation/kit/KpiRows';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { PageList } from '../../foundation/kit/PageList';
import { RefreshButton } from '../../foundation/kit/RefreshButton';
import { TabPills } from '../../foundation/kit/TabPills';
import { VideoModal } from '../../foundation/kit/VideoModal';
import { colors, SECTION_Y } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import { changePostQueue, publishPost, withPostChanged } from '../changePostQueue';
import {
  DEFAULT_POST_TIME,
  deleteScheduledPost,
  fetchScheduledPosts,
  generate30DaySchedule,
  type InstagramPlan,
  type InstagramPost,
  POST_FILTERS,
  type PostFilter,
  publishPostNow,
  regenerateCaption,
  setPostPhoto,
  type Tone,
} from './instagramClient';
import { InstagramPlanSheet } from './InstagramPlanSheet';
import { PhotoSheet } from './PhotoSheet';
import { PostCard } from './PostCard';
import { instagramPostLockName } from './postRules';
import { ToneSheet } from './ToneSheet';

type Props = { active: boolean; onBack: () => void };

type Sheet = { kind: 'plan' } | { kind: 'photo' | 'tone'; post: InstagramPost };

const PLAN_LOCK = 'instagram posts: plan';
const TITLE = 'Auto-Generate Next 30 Days';

const nameOf = (filter: PostFilter): string => filter.charAt(0).toUpperCase() + filter.slice(1);

/** The queue of daily posts for the shop's Instagram account. */
export function InstagramScreen({ active, onBack }: Props) {
  const [filter, setFilter] = useState<PostFilter>('all');
  const [plan, setPlan] = useState<InstagramPlan>({
    days: 30,
    time: DEFAULT_POST_TIME,
    replaces: false,
    usesAi: false,
  });
  const [sheet, setSheet] = useState<Sheet | null>(null);
  const [playing, setPlaying] = useState('');
  const { running: isPlanning } = useNamedLock(PLAN_LOCK);
  const page = usePageData({
    active,
    params: filter,
    read: fetchScheduledPosts,
    fallbackError: 'Could not load Instagram posts.',
  });
  const { data: queue, error, reloadUntilAnswered } = page;
  const { counts } = queue ?? {};
  // If the posts of a newly chosen filter fail to load, those of the previous one must not stay on the
  // screen.
  const posts = page.isPreviousData && error ? undefined : queue?.posts;

  const close = (): void => setSheet(null);

  const openPlan = (): void => {
    haptics.medium();
    setSheet({ kind: 'plan' });
  };

  const openFor = (post: InstagramPost, kind: 'photo' | 'tone'): void => {
    haptics.light();
    setSheet({ kind, post });
  };

  function generate(): void {
    close();
    void changePostQueue({
      lockName: PLAN_LOCK,
      act: async () => showSuccessAlert('Queue Generated! 🚀', await generate30DaySchedule(plan)),
      reloadUntilAnswered,
      errorTitle: 'Generation Failed',
      fallbackMessage: 'Could not generate schedule.',
    });
  }

  /**
   * Changes a post and updates the list itself, so that a published post cannot be sent again if the list
   * then fails to reload.
   */
  function changePost(
    { id }: InstagramPost,
    act: () => Promise<Partial<InstagramPost> | null>,
    errorTitle: string,
    fallbackMessage: string,
  ): void {
    close();
    void changePostQueue({
      lockName: instagramPostLockName(id),
      async act() {
        const change = await act();
        page.change((now) => ({ ...now, posts: withPostChanged(now.posts, id, change) }));
      },
      reloadUntilAnswered,
      errorTitle,
      fallbackMessage,
    });
  }

  async function publish({ id, caption, hashtags }: InstagramPost): Promise<Partial<InstagramPost>> {
    // The list of all posts may be too long to have this one on its first page.
    const readPublished = async (): Promise<InstagramPost[]> =>
      (await fetchScheduledPosts('published')).posts;
    const hasSeenText = async (): Promise<boolean> => {
      const current = (await fetchScheduledPosts(filter)).posts.find((post) => post.id === id);
      return !current || (current.caption === caption && current.hashtags === hashtags);
    };
    const message = await publishPost(id, publishPostNow, readPublished, hasSeenText);
    showSuccessAlert('Published! 🎉', message || 'Post is live on Instagram!');
    return { status: 'published' };
  }

  function askToPublish(post: InstagramPost): void {
    haptics.medium();
    showQuestionAlert('Publish to Instagram', `Post "${post.product}" to @${SHOP_HANDLE} right now?`, [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Post Now 🚀',
        onPress: () => changePost(post, () => publish(post), 'Publish Failed', 'Meta API returned an error.'),
      },
    ]);
  }

  function askToDelete(post: InstagramPost): void {
    haptics.light();
    showQuestionAlert('Remove from Queue', `Delete scheduled post for "${post.product}"?`, [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Delete',
        style: 'destructive',
        onPress: () =>
          changePost(
            post,
            async () => {
              await deleteScheduledPost(post.id);
              return null;
            },
            'Delete Failed',
            'Could not delete post.',
          ),
      },
    ]);
  }

  function rewrite(post: InstagramPost, tone: Tone): void {
    haptics.medium();
    changePost(post, () => regenerateCaption(post.id, tone), 'Rewrite Failed', 'Could not rewrite caption.');
  }

  const applyPhoto = (post: InstagramPost, image: string): void =>
    changePost(
      post,
      async () => {
        await setPostPhoto(post.id, image);
        return { image };
      },
      'Failed',
      'Could not update image.',
    );

  const cards = posts?.map((post) => (
    <PostCard
      key={post.id}
      post={post}
      onPublish={() => askToPublish(post)}
      onRewrite={() => openFor(post, 'tone')}
      onMedia={() => (post.isReel && post.video ? setPlaying(post.video) : openFor(post, 'photo'))}
      onDelete={() => askToDelete(post)}
    />
  ));
  const none = (
    <View key="none">
      <EmptyState
        icon="instagram"
        title="No Posts in Queue"
        text={`Tap the "${TITLE}" button above to immediately schedule posts for genuine retail sale products!`}
      />
      <BigButton text="Generate 30 Days Now" busy={isPlanning} onPress={openPlan} />
    </View>
  );
  const figure = (key: PostFilter): string => (counts ? String(counts[key]) : '–');

  return (
    <View style={styles.page}>
      <MoneyHeader title="Instagram Auto-Post" subtitle="30-Day Queue & 1-Tap Publishing" onBack={onBack}>
        <RefreshButton busy={page.refreshing} onPress={page.refresh} />
      </MoneyHeader>
      <PageList
        {...page.listProps}
        loading="Loading Instagram Queue..."
        head={
          <View style={styles.head}>
            <KpiRows
              items={[
                { label: 'Scheduled', value: figure('scheduled'), tone: colors.primary },
                { label: 'Published', value: figure('published'), tone: colors.success },
                { label: 'Auto Time', value: queue?.dailyTime ?? '–' },
                { label: 'Engine', value: '0-Cost Free' },
              ]}
            />
            <BigButton text={`⚡ ${TITLE}`} busy={isPlanning} onPress={openPlan} />
            <Hint text="1-Tap Instant queue · Pure retail sale items · $0 Free" />
            <TabPills
              tabs={POST_FILTERS.map((key) => ({
                key,
                text: counts ? `${nameOf(key)} (${counts[key]})` : nameOf(key),
              }))}
              value={filter}
              onChange={setFilter}
            />
          </View>
        }
        items={cards?.length ? cards : cards && [none]}
        isPreviousData={page.isPreviousData && !!posts}
      />
      {sheet?.kind === 'plan' && (
        <InstagramPlanSheet plan={plan} onChange={setPlan} onClose={close} onSubmit={generate} />
      )}
      {sheet?.kind === 'photo' && (
        <PhotoSheet post={sheet.post} onClose={close} onApply={(image) => applyPhoto(sheet.post, image)} />
      )}
      {sheet?.kind === 'tone' && <ToneSheet onClose={close} onPick={(tone) => rewrite(sheet.post, tone)} />}
      <VideoModal url={playing} onClose={() => setPlaying('')} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
});
