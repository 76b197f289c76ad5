import { isVideoUrl } from '../../foundation/links/mediaUrl';
import { clockLabel, readServerTime, weekdayLabel } from '../../foundation/texts/time';
import { isPostPublished } from '../changePostQueue';
import type { InstagramPost } from './instagramClient';

/** Lock name: changes to one post run one at a time. */
export const instagramPostLockName = (id: string): string => `instagram post ${id}`;

/** India's time as "Sat, 1 Mar · 9:05 AM". */
function whenLabel(time: string): string {
  const date = readServerTime(time);
  return date ? `${weekdayLabel(date)} · ${clockLabel(date).replace(/^0/, '').toUpperCase()}` : '—';
}

export const instagramPostTimeText = (post: InstagramPost): string =>
  isPostPublished(post) && post.publishedAt
    ? `Posted ${whenLabel(post.publishedAt)}`
    : whenLabel(post.scheduledAt);

/** URL of the picture on the post's card; empty for a reel without one. */
export const instagramPictureUrl = ({ cover, image }: InstagramPost): string =>
  cover || (isVideoUrl(image) ? '' : image);
