import { colors } from '../../foundation/look/tokens';
import type { StockDirection } from './factoryStock';

/** Texts and colours for the two directions in which stock is moved. */
export const STOCK_DIRECTIONS: Record<
  StockDirection,
  { text: string; to: string; color: string; tint: string }
> = {
  to_factory: { text: 'Shop → Factory', to: 'Factory', color: colors.success, tint: colors.successPale },
  to_shop: { text: 'Factory → Shop', to: 'Shop', color: colors.indigo, tint: colors.indigoPale },
};
