import { createMutex } from '../../foundation/turns/createMutex';
import { type Banner, fetchBanners, orderBanners, type StorePage } from '../storefrontClient';

export type BannerPage = { id: number; name: string; banners: Banner[] };

/** Groups the banners by the page that shows them, in their order there. */
export function groupBannersByPage(banners: Banner[], pages: StorePage[]): BannerPage[] {
  const ids = [...new Set(banners.map(({ page }) => page))].sort((one, other) => one - other);
  const names = new Map(pages.map(({ id, name }) => [id, name]));
  return ids.map((id) => ({
    id,
    name: id ? names.get(id) || 'Category' : 'Home Page',
    banners: banners
      .filter(({ page }) => page === id)
      .sort((one, other) => one.place - other.place || one.id - other.id),
  }));
}

const queue = createMutex();

/**
 * Saves the order of a page's banners. Requests go out one after another, so that an older order cannot
 * arrive last.
 */
export const queueBannerOrder = (ids: number[]): Promise<unknown> => queue(() => orderBanners(ids));

/** Loads the banners after all changes of order were sent: otherwise a moved banner would jump back. */
export const fetchBannersAfterReorder = (): ReturnType<typeof fetchBanners> => queue(fetchBanners);
