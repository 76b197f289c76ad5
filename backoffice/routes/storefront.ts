import { readFileSync } from 'node:fs';
import type { Hono } from 'hono';
import { replaceProduct } from '../catalogue.ts';
import { bookEntryOf } from '../productBook.ts';
import { Refusal, withPermission } from '../refusal.ts';
import type { Env } from '../server.ts';
import { reelsWithVisibility, STORE_PAGES, type Storefront } from '../storefront.ts';

type Row = { id: number };

/** Replaces the row with the same id. A row without an id is appended under a new one. */
function saveRow<One extends Row>(rows: One[], row: One): One[] {
  if (!row.id) return [...rows, { ...row, id: Math.max(0, ...rows.map(({ id }) => id)) + 1 }];
  if (!rows.some(({ id }) => id === row.id)) throw new Refusal('Somebody has deleted this meanwhile.');
  return rows.map((one) => (one.id === row.id ? { ...one, ...row } : one));
}

/** Sorts rows in the order of their ids in `ids`. Rows that are not listed there keep their number. */
const reordered = <One extends Row & { sort_order: number }>(rows: One[], ids: unknown): One[] =>
  rows
    .map((row) => {
      const place = (ids as number[]).indexOf(row.id);
      return place < 0 ? row : { ...row, sort_order: place };
    })
    .sort((one, other) => one.sort_order - other.sort_order);

const isOfShop = ({ source }: { source: string }): boolean => source === 'shop';

/** These paths answer a missing right with 401, the status of an expired login. */
export const storefrontPaths = withPermission(
  'page_website',
  {
    'GET /storefront/web-settings': ({ shop }) => shop.storefront.settings,
    'POST /storefront/web-settings': ({ shop, body }) => {
      Object.assign(shop.storefront.settings, body);
    },

    'GET /storefront/master-categories': () => STORE_PAGES,
    'GET /storefront/banners': ({ shop }) => shop.storefront.banners,
    'POST /storefront/banner': ({ shop: { storefront, media }, body: { image, ...banner } }) => {
      const file = media.find(({ id }) => id === Number(image));
      storefront.banners = saveRow(storefront.banners, {
        ...(banner as Storefront['banners'][number]),
        image_id: file?.id ?? 0,
        image_url: file?.file_path ?? String(image),
      });
    },
    'POST /storefront/banner/delete': ({ shop: { storefront }, body }) => {
      storefront.banners = storefront.banners.filter(({ id }) => id !== body.id);
    },
    'POST /storefront/banners/order': ({ shop: { storefront }, body }) => {
      storefront.banners = reordered(storefront.banners, body.ids);
    },

    'GET /storefront/web-reels': ({ shop }) => reelsWithVisibility(shop.storefront),
    'POST /storefront/web-reel/visibility': ({ shop: { storefront }, body: { key, visible } }) => {
      storefront.reels = storefront.reels.map((reel) =>
        `${reel.source}:${reel.id}` === key ? { ...reel, hidden: !visible } : reel,
      );
    },
    'POST /storefront/reel': ({ shop: { storefront }, body: { status, ...reel } }) => {
      const row = { ...(reel as Storefront['reels'][number]), source: 'shop', hidden: !status };
      const others = storefront.reels.filter((one) => !isOfShop(one));
      storefront.reels = [...others, ...saveRow(storefront.reels.filter(isOfShop), row)];
    },
    'POST /storefront/reel/delete': ({ shop: { storefront }, body }) => {
      storefront.reels = storefront.reels.filter((reel) => !isOfShop(reel) || reel.id !== body.id);
    },
    'POST /storefront/reels/order': ({ shop: { storefront }, body }) => {
      const others = storefront.reels.filter((one) => !isOfShop(one));
      storefront.reels = [...others, ...reordered(storefront.reels.filter(isOfShop), body.ids)];
    },

    'GET /storefront/web-products': ({ shop }) =>
      shop.products.map((product) => ({
        id: product.id,
        name: product.name,
        category_name: shop.categories.find(({ id }) => String(id) === product.category_ids)?.name ?? '',
        image: product.image,
        web_visible: bookEntryOf(product).web_visible,
      })),
    'POST /storefront/product-visibility': ({ shop, body: { id, web_visible } }) => {
      const product = shop.products.find((one) => one.id === id);
      if (!product) throw new Refusal('This product is no longer in the book.');
      replaceProduct(shop, { ...product, book: { ...product.book, web_visible: Number(web_visible) } });
    },

    'GET /storefront/coupons': ({ shop }) => shop.storefront.coupons,
    'POST /storefront/coupon': ({ shop: { storefront }, body }) => {
      const coupon = body as Storefront['coupons'][number];
      const isTaken = storefront.coupons.some(({ id, code }) => code === coupon.code && id !== coupon.id);
      if (isTaken) throw new Refusal(`There is a coupon ${coupon.code} already.`);
      storefront.coupons = saveRow(storefront.coupons, coupon);
    },
    'POST /storefront/coupon/delete': ({ shop: { storefront }, body }) => {
      storefront.coupons = storefront.coupons.filter(({ id }) => id !== body.id);
    },
  },
  401,
);

/** The demo's reels all play the same clip. */
export function serveReelVideos(app: Hono<Env>): void {
  app.get('/media/uploads/reels/:file', (c) =>
    c.body(readFileSync('backoffice/reel.webm'), 200, { 'Content-Type': 'video/webm' }),
  );
}
