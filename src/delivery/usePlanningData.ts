import { SHOP_ADDRESS, SHOP_NAME, SHOP_POSITION } from '../foundation/config';
import { usePageData } from '../foundation/data/usePageData';
import type { Rider } from '../foundation/records/orderRecords';
import { fetchOrders } from '../orders/ordersClient';
import { ordersWaitingForRider } from './drops';
import { fetchDispatchConfig, fetchDispatchRiders, type PickupPoint } from './runsClient';

/** The pickup point until the back office sends others. */
const MAIN_STORE: PickupPoint = {
  id: 'main_shop',
  name: SHOP_NAME,
  branch: 'Main Store',
  address: SHOP_ADDRESS,
  ...SHOP_POSITION,
  is_primary: true,
};

/** Riders who are online come first. */
const byReadiness = (one: Rider, other: Rider): number =>
  Number(other.is_online) - Number(one.is_online) || one.name.localeCompare(other.name);

const pointOfShop = ({ name, address, lat, lng }: Pick<PickupPoint, 'name' | 'address' | 'lat' | 'lng'>) => ({
  id: 'shop_profile',
  name: name || MAIN_STORE.name,
  address: address || SHOP_ADDRESS,
  lat,
  lng,
});

async function readShop(): Promise<{ points: PickupPoint[]; riders: Rider[] | null }> {
  const [config, own] = await Promise.all([fetchDispatchConfig(), fetchDispatchRiders()]);
  const points = config?.pickup_points ?? [];
  if (!points.length) points.push(config?.shop ? pointOfShop(config.shop) : MAIN_STORE);
  const riders = own?.length ? own : (config?.riders ?? own);
  return { points, riders: riders && [...riders].sort(byReadiness) };
}

/** Loads what is needed to plan a run: waiting orders, riders and pickup points. */
export function usePlanningData() {
  const orders = usePageData({
    active: true,
    read: async () => ordersWaitingForRider(await fetchOrders()),
    fallbackError: 'The orders could not be loaded.',
  });
  const shop = usePageData({ active: true, read: readShop, fallbackError: '' });
  const points = shop.data?.points ?? [MAIN_STORE];
  return {
    orders,
    points,
    /** The pickup point that is used unless another one is chosen. */
    usual: points.find(({ is_primary }) => is_primary) ?? points[0]!,
    /** Undefined while the riders load, null if loading them has failed. */
    riders: shop.data?.riders,
    lookForRiders: shop.refresh,
  };
}

export type PlanningData = ReturnType<typeof usePlanningData>;
