import { DispatchPlannerScreen } from '../delivery/DispatchPlannerScreen';
import { OrdersScreen } from '../orders/OrdersScreen';
import type { Navigate } from '../pages/pages';

/** The orders with the planner of the riders' runs, which works with orders itself. */
export const OrdersPage = (page: { active: boolean; onNavigate: Navigate }) => (
  <OrdersScreen {...page} Planner={DispatchPlannerScreen} />
);
