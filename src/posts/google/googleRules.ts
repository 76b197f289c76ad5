import { ROSE } from '../../foundation/kit/kitColors';
import { fmtDate } from '../../foundation/texts/time';
import { colors } from '../../foundation/look/tokens';
import type { GooglePost } from './googleClient';
import { lookupTable } from '../../foundation/texts/lookupTable';

export const GOOGLE_POST_STATES: Record<string, { label: string; color: string }> = lookupTable({
  scheduled: { label: 'Scheduled', color: colors.primary },
  publishing: { label: 'Publishing', color: colors.warning },
  published: { label: 'Published', color: colors.success },
  failed: { label: 'Failed', color: ROSE },
  draft: { label: 'Paused', color: colors.textMuted },
});

export const GOOGLE_FILTERS = [
  { key: 'all', text: 'All' },
  { key: 'scheduled', text: 'Scheduled' },
  { key: 'published', text: 'Published' },
  { key: 'failed', text: 'Failed' },
  { key: 'draft', text: 'Paused' },
] as const;

export type GoogleFilter = (typeof GOOGLE_FILTERS)[number]['key'];

/** A post that is being published counts as scheduled until it is live. */
export const matchesGoogleFilter = ({ status }: GooglePost, filter: GoogleFilter): boolean =>
  filter === 'all' || (status === 'publishing' ? 'scheduled' : status) === filter;

const isUpcoming = ({ status }: GooglePost): boolean => ['scheduled', 'draft', 'publishing'].includes(status);

const byTime =
  (timeOf: (post: GooglePost) => string) =>
  (one: GooglePost, other: GooglePost): number =>
    timeOf(one).localeCompare(timeOf(other));

const earliestFirst = byTime(({ scheduledAt }) => scheduledAt);
const byTimeLive = byTime(({ publishedAt, scheduledAt }) => publishedAt || scheduledAt);

/** Upcoming posts in the order of their times, then published and failed ones, newest first. */
export const sortGooglePosts = (posts: GooglePost[]): GooglePost[] => [
  ...posts.filter(isUpcoming).sort(earliestFirst),
  ...posts.filter((post) => !isUpcoming(post)).sort((one, other) => byTimeLive(other, one)),
];

export const nextScheduledPost = (posts: GooglePost[]): GooglePost | undefined =>
  posts.filter(({ status }) => status === 'scheduled').sort(earliestFirst)[0];

export const googlePostLockName = (id: string): string => `google post ${id}`;

export const googlePostTimeText = ({ status, publishedAt, scheduledAt }: GooglePost): string =>
  status === 'published' && publishedAt ? `Posted ${fmtDate(publishedAt)}` : fmtDate(scheduledAt);
