import type { AdsPilotState } from './adsRecords';

/**
 * Orders and sales of the month. The ads and the web store count them separately and both miss some, so the
 * larger number is used.
 */
export const monthSales = ({ funnel, totals }: Pick<AdsPilotState, 'funnel' | 'totals'>) => ({
  orders: Math.max(funnel.orders, totals.purchases),
  sales: Math.max(funnel.revenue, totals.revenue),
});
