import type { GooglePost } from './googleClient';
import { GOOGLE_FILTERS, matchesGoogleFilter, nextScheduledPost, sortGooglePosts } from './googleRules';

const post = (id: string, status: string, scheduledAt: string, publishedAt = ''): GooglePost => ({
  id,
  status,
  scheduledAt,
  publishedAt,
  product: '',
  image: '',
  problem: '',
  text: '',
});

const POSTS = [
  post('live', 'published', '2026-03-01 10:00:00', '2026-03-09 18:00:00'),
  post('refused', 'failed', '2026-03-08 10:00:00'),
  post('last', 'scheduled', '2026-03-07 10:00:00'),
  post('paused', 'draft', '2026-03-04 10:00:00'),
  post('going up', 'publishing', '2026-03-05 10:00:00'),
  post('next', 'scheduled', '2026-03-06 10:00:00'),
  post('unheard of', 'archived', '2026-03-02 10:00:00'),
];
const ids = (posts: GooglePost[]) => posts.map(({ id }) => id);

test('upcoming posts come first, in order; then past ones, newest first', () => {
  expect(ids(sortGooglePosts(POSTS))).toEqual([
    'paused',
    'going up',
    'next',
    'last',
    'live',
    'refused',
    'unheard of',
  ]);
});

test('the next post is neither paused nor being published', () => {
  expect(nextScheduledPost(POSTS)?.id).toBe('next');
  expect(nextScheduledPost(POSTS.filter(({ status }) => status !== 'scheduled'))).toBeUndefined();
});

test('each filter matches the right number of posts', () => {
  expect(
    GOOGLE_FILTERS.map(({ key }) => ids(POSTS.filter((one) => matchesGoogleFilter(one, key))).length),
  ).toEqual([7, 3, 1, 1, 1]);
});
