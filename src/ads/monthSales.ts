import type { AdsPilotState } from './adsRecords';

/**
 * What the month has brought. Ads and web store each count orders in their own way, and each misses some:
 * the larger count holds.
 */
export const monthSales = ({ funnel, totals }: Pick<AdsPilotState, 'funnel' | 'totals'>) => ({
  orders: Math.max(funnel.orders, totals.purchases),
  sales: Math.max(funnel.revenue, totals.revenue),
});
