import type { Product } from './catalogue.ts';

/** A banner at the top of a page of the web store. Page 0 is the home page. */
export type BannerRow = {
  id: number;
  master_category_id: number;
  title: string;
  desc: string;
  /** A file in the media library; 0 if staff have entered a URL instead. */
  image_id: number;
  image_url: string;
  link: string;
  sort_order: number;
  status: number;
  bg_color: string;
};

/** A video on the web store's home page, either added by staff ("shop") or posted on Instagram. */
export type ReelRow = {
  id: number;
  source: string;
  title: string;
  video_url: string;
  thumbnail_url: string;
  sort_order: number;
  /** Whether staff have hidden it on the web store. */
  hidden: boolean;
  product_name?: string;
};

export type CouponRow = {
  id: number;
  code: string;
  type: string;
  value: number;
  min_order_amount: number;
  max_discount: number;
  description: string;
  status: number;
  usage_limit_per_customer: number;
  is_targeted: number;
  customer_ids: number[];
};

/** The public web store, without its products. */
export type Storefront = {
  settings: Record<string, string>;
  banners: BannerRow[];
  reels: ReelRow[];
  coupons: CouponRow[];
};

/** The pages that can have banners besides the home page. */
export const STORE_PAGES = [
  { id: 1, name: 'Mithai' },
  { id: 2, name: 'Dry Fruits' },
  { id: 3, name: 'Gift Boxes' },
];

export function createStorefront(products: readonly Product[]): Storefront {
  const picture = (name: string): string => products.find((product) => product.name === name)?.image ?? '';
  const idOf = (name: string): number => products.find((product) => product.name === name)?.id ?? 0;

  const banner = (id: number, page: number, title: string, product: string, link: string): BannerRow => ({
    id,
    master_category_id: page,
    title,
    desc: '',
    image_id: 0,
    image_url: picture(product),
    link,
    sort_order: id,
    status: 1,
    bg_color: '',
  });
  const reel = (id: number, source: string, title: string, product: string, video = id): ReelRow => ({
    id,
    source,
    title,
    video_url: `uploads/reels/${video}.webm`,
    thumbnail_url: picture(product),
    sort_order: id,
    hidden: false,
    ...(source !== 'shop' && { product_name: product }),
  });
  const coupon = (
    id: number,
    code: string,
    type: string,
    value: number,
    more: Partial<CouponRow>,
  ): CouponRow => ({
    id,
    code,
    type,
    value,
    min_order_amount: 0,
    max_discount: 0,
    description: '',
    status: 1,
    usage_limit_per_customer: 1,
    is_targeted: 0,
    customer_ids: [],
    ...more,
  });

  return {
    settings: {
      active_theme: 'auto',
      featured_products: JSON.stringify(['Kaju Katli', 'Motichoor Ladoo', 'Jalebi'].map(idOf)),
      shelf_order: 'buy_again,trending,new_launches,new_offers,recently_viewed',
      delivery_time: '30 Mins',
      promo_text: 'Free delivery above ₹500',
      footer_text: '',
      show_all_tab: '1',
      text_slides: JSON.stringify(['Fresh from our own kitchen, every morning', 'शुद्ध देसी घी की मिठाई']),
      pay_cod_enabled: '1',
      pay_online_enabled: '1',
      cod_max_distance_km: '8',
      cod_min_order: '200',
      web_markup_percent: '0',
    },
    banners: [
      banner(1, 0, 'Festive gift boxes', 'Kaju Katli', '/shop/gifts'),
      { ...banner(2, 0, '', 'Jalebi', '/shop'), image_url: 'uploads/reels/making.webm' },
      banner(3, 1, 'आज की ताज़ा मिठाई', 'Motichoor Ladoo', '/shop/mithai'),
    ],
    reels: [
      reel(31, 'instagram', 'How our Jalebi gets its crunch', 'Jalebi'),
      reel(32, 'instagram', 'Kaju Katli, cut by hand', 'Kaju Katli'),
      reel(1, 'shop', 'Ladoo making', 'Motichoor Ladoo'),
      { ...reel(2, 'shop', 'Monsoon offers', 'Besan Ladoo'), hidden: true },
      // This reel was also posted on Instagram, so the web store shows it only once.
      reel(3, 'shop', 'Kaju Katli making', 'Kaju Katli', 32),
    ],
    coupons: [
      coupon(1, 'MITHAI100', 'fixed', 100, {
        min_order_amount: 500,
        description: '₹100 off on orders above ₹500',
      }),
      coupon(2, 'DIWALI10', 'percentage', 10, { max_discount: 200, status: 0 }),
      coupon(3, 'PARIVAAR15', 'percentage', 15, {
        max_discount: 1500,
        min_order_amount: 5000,
        usage_limit_per_customer: 3,
        is_targeted: 1,
        customer_ids: [301, 302, 303],
      }),
    ],
  };
}

/** The path of a file, which may be given as a full URL. */
const filePath = (address: string): string => address.slice(address.indexOf('uploads/'));

/**
 * Returns all videos, and for each whether the web store shows it. It shows no hidden ones and no duplicates.
 */
export function reelsWithVisibility({ reels }: Storefront): object[] {
  const shown = new Set<string>();
  return reels.map(({ hidden, ...reel }) => {
    const video = filePath(reel.video_url);
    const live = !hidden && !shown.has(video);
    if (live) shown.add(video);
    return {
      ...reel,
      key: `${reel.source}:${reel.id}`,
      live,
      off_reason: live ? '' : hidden ? 'hidden' : 'duplicate',
    };
  });
}
