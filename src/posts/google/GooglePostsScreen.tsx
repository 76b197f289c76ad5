import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showSuccessAlert } from '../../foundation/alerts/alertStore';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { ROSE } from '../../foundation/kit/kitColors';
import { KpiStrip } from '../../foundation/kit/KpiStrip';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { PageList, panelItems } from '../../foundation/kit/PageList';
import { TabPills } from '../../foundation/kit/TabPills';
import { Text } from '../../foundation/kit/Text';
import { fmtDate } from '../../foundation/texts/time';
import { colors, SECTION_Y, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { usePageData } from '../../foundation/data/usePageData';
import { changePostQueue, withPostChanged } from '../changePostQueue';
import { fetchGbpPosts, generateGbpSchedule, type GooglePlan, type GooglePost } from './googleClient';
import { GooglePlanSheet } from './GooglePlanSheet';
import { GooglePostRow } from './GooglePostRow';
import { GooglePostSheet } from './GooglePostSheet';
import {
  GOOGLE_FILTERS,
  type GoogleFilter,
  matchesGoogleFilter,
  nextScheduledPost,
  sortGooglePosts,
} from './googleRules';

type Props = { active: boolean; onBack: () => void };

const PLAN_LOCK = 'google posts: plan';

/** The queue of daily posts for the shop's Google Maps listing. */
export function GooglePostsScreen({ active, onBack }: Props) {
  const [filter, setFilter] = useState<GoogleFilter>('all');
  const [plan, setPlan] = useState<GooglePlan>({ days: 30, time: '10:00', replaces: false });
  const [isPlanOpen, setPlanOpen] = useState(false);
  const [openId, setOpenId] = useState<string | null>(null);
  const { running: isPlanning } = useNamedLock(PLAN_LOCK);
  const page = usePageData({ active, read: fetchGbpPosts, fallbackError: 'Could not load Google posts' });
  const { data: read, reloadUntilAnswered } = page;
  const posts = read?.data ?? [];
  const open = posts.find(({ id }) => id === openId);
  const next = nextScheduledPost(posts);

  const countOf = (key: GoogleFilter): number =>
    posts.filter((post) => matchesGoogleFilter(post, key)).length;
  const figure = (key: GoogleFilter): string => (read ? String(countOf(key)) : '–');

  const schedule = (wanted: GooglePlan): void =>
    void changePostQueue({
      lockName: PLAN_LOCK,
      async act() {
        const message = await generateGbpSchedule(wanted);
        setPlanOpen(false);
        showSuccessAlert('Schedule Ready', message);
      },
      reloadUntilAnswered,
      errorTitle: 'Not Generated',
      fallbackMessage: 'Could not plan the posts',
    });

  const change = (id: string, news: Partial<GooglePost> | null): void =>
    page.change((now) => ({ ...now, data: withPostChanged(now.data, id, news) }));

  const rows = sortGooglePosts(posts.filter((post) => matchesGoogleFilter(post, filter))).map((post) => (
    <GooglePostRow key={post.id} post={post} onOpen={() => setOpenId(post.id)} />
  ));
  const none = (
    <EmptyState
      key="none"
      icon="map-pin"
      text={filter === 'all' ? 'No Google posts yet. Tap Plan to schedule the next 30 days.' : 'Nothing here'}
    />
  );

  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Google Posts"
        subtitle="Google Maps listing · published automatically"
        onBack={onBack}
        action={{ label: 'Plan', onPress: () => setPlanOpen(true) }}
      />
      <PageList
        {...page.listProps}
        head={
          <View style={styles.head}>
            <KpiStrip
              items={[
                { label: 'Scheduled', value: figure('scheduled'), tone: colors.primary },
                { label: 'Published', value: figure('published'), tone: colors.success },
                { label: 'Failed', value: figure('failed'), tone: countOf('failed') ? ROSE : undefined },
              ]}
            />
            {next ? (
              <Text style={styles.next}>
                Next post: {next.product} · {fmtDate(next.scheduledAt)}
              </Text>
            ) : (
              !!posts.length && (
                <Text style={styles.warning}>Nothing scheduled — tap Plan to fill the next days.</Text>
              )
            )}
            {read?.fromCache && <Text style={styles.warning}>Offline — showing the saved list.</Text>}
            <TabPills
              tabs={GOOGLE_FILTERS.map(({ key, text }) => ({
                key,
                text: `${text} ${countOf(key) || ''}`.trim(),
              }))}
              value={filter}
              onChange={setFilter}
            />
          </View>
        }
        items={read && (rows.length ? panelItems(rows, '', undefined, 'posts') : [none])}
      />
      {open && (
        <GooglePostSheet
          key={openId}
          post={open}
          // If another post was opened before saving or deleting has finished, that other post stays open.
          onClose={() => setOpenId((now) => (now === openId ? null : now))}
          onChange={(news) => change(open.id, news)}
          reloadUntilAnswered={reloadUntilAnswered}
        />
      )}
      {isPlanOpen && (
        <GooglePlanSheet
          plan={plan}
          onChange={setPlan}
          busy={isPlanning}
          onClose={() => setPlanOpen(false)}
          onSubmit={schedule}
        />
      )}
    </View>
  );
}

const line = type.labelStrong;

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
  next: { ...line, color: colors.textSecondary },
  warning: { ...line, color: colors.warning },
});
