import { isVideoUrl, resolveMediaUrl } from '../../foundation/links/mediaUrl';
import { num } from '../../foundation/texts/numbers';
import { RefusedError } from '../../foundation/requests/failures';
import { jsonRequest } from '../../foundation/requests/transport';
import { optionalList, recordOrEmpty, type Row } from '../../foundation/records/rows';
import { pickTexts, textOf } from '../../foundation/texts/text';
import { createPostQueue, parseQueuedPost, postPath, type QueuedPost } from '../postQueue';

export type InstagramPost = QueuedPost & {
  productId: string;
  /** In rupees; 0 for none. */
  price: number;
  caption: string;
  hashtags: string;
  isReel: boolean;
  /** For reels: the URLs of the cover picture and the video, and the video's title. */
  cover: string;
  video: string;
  videoTitle: string;
};

export const POST_FILTERS = ['all', 'scheduled', 'published', 'failed'] as const;
export type PostFilter = (typeof POST_FILTERS)[number];

type InstagramQueue = {
  posts: InstagramPost[];
  /** The number of posts by status in the whole queue; null if the back office did not send it. */
  counts: Record<PostFilter, number> | null;
  /** The time of day at which posts are published, for example "11:30". */
  dailyTime: string;
};

export type Tone = 'health' | 'luxury' | 'festive' | 'recipe';

export type InstagramPlan = { days: number; time: string; replaces: boolean; usesAi: boolean };

const MAX_POSTS = 60;
export const DEFAULT_POST_TIME = '11:30';

const queue = createPostQueue('/instagram/scheduled', { ignoresNetStatus: true });

const postOf = (row: Row): InstagramPost => ({
  ...parseQueuedPost(row),
  ...pickTexts(row, 'caption', 'hashtags'),
  productId: textOf(row.product_id),
  price: num(row.sale_price),
  isReel: row.media_type === 'REEL' || !!row.video_url,
  cover: resolveMediaUrl(row.cover_url),
  video: resolveMediaUrl(row.video_url),
  videoTitle: textOf(row.video_title),
});

/** Older back offices send the number of all posts as `total`. */
const countsOf = ({ all, total, scheduled, published, failed }: Row): InstagramQueue['counts'] => ({
  all: num(all ?? total),
  scheduled: num(scheduled),
  published: num(published),
  failed: num(failed),
});

export async function fetchScheduledPosts(filter: PostFilter = 'all'): Promise<InstagramQueue> {
  const wanted = filter === 'all' ? '' : `status=${filter}&`;
  const reply = await queue.fetch(`?${wanted}limit=${MAX_POSTS}&offset=0`);
  const { counts, settings } = reply;
  const { preferred_time_slot, defaultTime } = recordOrEmpty(settings);
  return {
    posts: optionalList(reply, 'posts').map(postOf),
    counts: counts ? countsOf(recordOrEmpty(counts)) : null,
    dailyTime: textOf(preferred_time_slot || defaultTime, DEFAULT_POST_TIME),
  };
}

/** Schedules a post for each day. Returns the message to show. */
export async function generate30DaySchedule({
  days,
  time,
  replaces,
  usesAi,
}: InstagramPlan): Promise<string> {
  const { message, generated_count } = await queue.plan('/generate', {
    days,
    time_slot: time,
    force_replace: replaces,
    use_ai: usesAi,
  });
  return textOf(message, `Successfully queued ${num(generated_count) || days} upcoming posts.`);
}

export const publishPostNow = queue.publish;
export const deleteScheduledPost = queue.remove;

/** Has the caption rewritten, and returns the fields that changed. */
export async function regenerateCaption(id: string, style: Tone): Promise<Partial<InstagramPost>> {
  const { caption, hashtags } = await queue.set(`${postPath(id)}/regenerate`, { style });
  if (!caption) throw new RefusedError('Could not rewrite caption.');
  return { caption: textOf(caption), ...(!!hashtags && { hashtags: textOf(hashtags) }) };
}

export const setPostPhoto = (id: string, image_url: string): Promise<unknown> =>
  queue.set(postPath(id), { image_url }, 'PUT');

/** URLs of the photos to choose from for a post: those of its product, then the shop's. */
export async function fetchProductImages(productId: string): Promise<string[]> {
  const route = `/instagram/product-images${postPath(productId)}`;
  const { product_images, shop_media } = (await jsonRequest(route, { ignoresNetStatus: true })) as Row;
  return [product_images, shop_media]
    .flatMap((addresses) => (Array.isArray(addresses) ? (addresses as unknown[]) : []))
    .map(resolveMediaUrl)
    .filter((url) => url && !isVideoUrl(url));
}
