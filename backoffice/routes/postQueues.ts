import { FlatReply } from '../flatReply.ts';
import {
  captionInTone,
  type InstagramPostRow,
  isUpcoming,
  plan,
  type PostStatus,
  publishPost,
} from '../postQueues.ts';
import { Refusal, withPermission } from '../refusal.ts';
import type { Shop } from '../shop.ts';

const MOST_LIBRARY_PICTURES = 9;

function requirePost<Row extends { id: number }>({ posts }: { posts: Row[] }, id: unknown): Row {
  const post = posts.find((one) => one.id === Number(id));
  if (!post) throw new Refusal('This post is no longer in the queue.');
  return post;
}

function remove<Row extends { id: number }>(queue: { posts: Row[] }, id: unknown): void {
  const post = requirePost(queue, id);
  queue.posts = queue.posts.filter((one) => one !== post);
}

/** Upcoming posts first, beginning with the next one, then past posts, beginning with the latest. */
const inOrder = (posts: InstagramPostRow[]): InstagramPostRow[] => {
  const rising = posts.toSorted((one, other) => one.scheduled_at.localeCompare(other.scheduled_at));
  return [...rising.filter(isUpcoming), ...rising.filter((post) => !isUpcoming(post)).toReversed()];
};

/** A reel that was posted is also shown on the web store. */
function showOnSite({ storefront }: Shop, post: InstagramPostRow): void {
  const { id, video_url, cover_url = '', video_title: title = '', product_name } = post;
  if (!video_url) return;
  const sort_order = storefront.reels.length;
  storefront.reels = [
    ...storefront.reels,
    {
      id,
      source: 'instagram',
      title,
      video_url,
      thumbnail_url: cover_url,
      sort_order,
      hidden: false,
      product_name,
    },
  ];
}

/** The posts that the back office puts on the shop's Instagram and Google pages. */
export const postQueuePaths = withPermission(
  'page_instagram',
  {
    'GET /instagram/scheduled': ({ shop, fields: { status, limit, offset } }) => {
      const { posts } = shop.postQueues.instagram;
      const count = (wanted: PostStatus): number => posts.filter((post) => post.status === wanted).length;
      const found = inOrder(posts).filter((post) => !status || post.status === status);
      return new FlatReply({
        posts: found.slice(Number(offset), Number(offset) + Number(limit)),
        counts: {
          all: posts.length,
          scheduled: count('scheduled'),
          published: count('published'),
          failed: count('failed'),
        },
        settings: { auto_generate_30days: true, daily_post_count: 1, preferred_time_slot: '11:30' },
      });
    },
    'POST /instagram/scheduled/generate': ({ shop, body: { days, time_slot, force_replace } }) => {
      const generated_count = plan(shop.postQueues.instagram, shop.products, {
        days: Number(days),
        time: String(time_slot),
        replaces: !!force_replace,
      });
      return new FlatReply({ generated_count });
    },
    'POST /instagram/scheduled/:id/publish-now': async ({ shop, fields }) => {
      const post = requirePost(shop.postQueues.instagram, fields.id);
      await publishPost(shop.postQueues.instagram, post);
      showOnSite(shop, post);
      return new FlatReply({});
    },
    'POST /instagram/scheduled/:id/regenerate': ({ shop, fields, body }) => {
      const post = requirePost(shop.postQueues.instagram, fields.id);
      const product = shop.products.find(({ id }) => id === post.product_id);
      if (!product) throw new Refusal('This product is no longer in the book.');
      const written = captionInTone(product, String(body.style));
      Object.assign(post, written, { created_by: 'ai_llm' });
      return new FlatReply(written);
    },
    'PUT /instagram/scheduled/:id': ({ shop, fields, body: { image_url } }) => {
      requirePost(shop.postQueues.instagram, fields.id).image_url = String(image_url);
    },
    'DELETE /instagram/scheduled/:id': ({ shop, fields }) => remove(shop.postQueues.instagram, fields.id),
    'GET /instagram/product-images/:id': ({ shop: { products, media }, fields }) => {
      const product = products.find(({ id }) => id === Number(fields.id));
      return new FlatReply({
        product_images: product ? [product.image] : [],
        shop_media: media.slice(0, MOST_LIBRARY_PICTURES).map(({ file_path }) => file_path),
      });
    },

    'GET /gbp/scheduled': ({ shop }) => new FlatReply({ posts: shop.postQueues.google.posts }),
    'POST /gbp/scheduled/generate-30-day': ({ shop, body: { days, timeSlot, forceReplace } }) => {
      const generated_count = plan(shop.postQueues.google, shop.products, {
        days: Number(days),
        time: String(timeSlot),
        replaces: !!forceReplace,
      });
      return new FlatReply({ generated_count });
    },
    'POST /gbp/scheduled/:id/publish-now': async ({ shop, fields }) => {
      await publishPost(shop.postQueues.google, requirePost(shop.postQueues.google, fields.id));
      return new FlatReply({});
    },
    'PATCH /gbp/scheduled/:id': ({ shop, fields, body }) => {
      Object.assign(requirePost(shop.postQueues.google, fields.id), body);
    },
    'DELETE /gbp/scheduled/:id': ({ shop, fields }) => remove(shop.postQueues.google, fields.id),
  },
  401,
);
