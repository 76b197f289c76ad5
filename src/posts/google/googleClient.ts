import { num } from '../../foundation/texts/numbers';
import { cachedFetchUnlessForced, type CachedResult } from '../../foundation/offline/cache';
import { findOrRefuse, type Latest } from '../../foundation/forms/latest';
import { optionalList, type Row } from '../../foundation/records/rows';
import { textOf } from '../../foundation/texts/text';
import { createPostQueue, parseQueuedPost, postPath, type QueuedPost } from '../postQueue';

export type GooglePost = QueuedPost & { text: string };

export type GooglePlan = { days: number; time: string; replaces: boolean };

const queue = createPostQueue('/gbp/scheduled', {
  forbiddenMessage: 'You do not have permission for Google Posts (needs Instagram / social posting access).',
});

const postOf = (row: Row): GooglePost => ({ ...parseQueuedPost(row), text: textOf(row.summary) });

const readPosts = async (): Promise<GooglePost[]> => optionalList(await queue.fetch(''), 'posts').map(postOf);

export const fetchGbpPosts = (
  _what?: undefined,
  forceRefresh?: boolean,
): Promise<CachedResult<GooglePost[]>> =>
  cachedFetchUnlessForced('gbp-scheduled-posts', readPosts, forceRefresh);

/** Reads a post's current text from the back office, before it is changed. */
export const fetchGbpPostText = async (id: string): Promise<{ text: string }> =>
  findOrRefuse(readPosts(), (post) => post.id === id);

/** Has AI write and schedule a post for each day. Returns the message to show. */
export async function generateGbpSchedule({ days, time, replaces }: GooglePlan): Promise<string> {
  const { message, generated_count } = await queue.plan('/generate-30-day', {
    days,
    timeSlot: time,
    forceReplace: replaces,
    useAi: true,
  });
  return textOf(message, `${num(generated_count)} posts scheduled.`);
}

export const publishGbpPostNow = queue.publish;
export const deleteGbpPost = queue.remove;

type GooglePostChange = Latest<{ summary: string }> | { status: 'draft' | 'scheduled' };

export const updateGbpPost = (id: string, change: GooglePostChange): Promise<unknown> =>
  queue.set(postPath(id), change, 'PATCH');
