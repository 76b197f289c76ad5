import { DispatchPlannerScreen } from '../delivery/DispatchPlannerScreen';
import { OrdersScreen } from '../orders/OrdersScreen';
import type { Navigate } from '../pages/pages';

/**
 * The orders page with the dispatch planner. They are combined here, because the planner itself imports from
 * `orders/`.
 */
export const OrdersPage = (page: { active: boolean; onNavigate: Navigate }) => (
  <OrdersScreen {...page} Planner={DispatchPlannerScreen} />
);
