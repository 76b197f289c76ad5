import { type ReactNode, type ReactElement } from 'react';
import { useWindowDimensions } from 'react-native';
import { cardColumns } from '../../foundation/look/cardColumns';
import { cellWidth, LongList } from '../../foundation/kit/LongList';
import { FLOATING_ROOM } from '../../foundation/look/tokens';
import { useNow } from '../../foundation/data/useNow';
import type { Order } from '../../foundation/records/orderRecords';
import { BoardClock } from './BoardClock';
import { cardHeight } from './cardSize';
import { type CardActions, OrderCard } from './OrderCard';

type Props = {
  actions: CardActions;
  orders: readonly Order[];
  startAgainFor: string;
  header: ReactNode;
  empty: ReactElement;
  refreshing: boolean;
  onRefresh: () => void;
};

const MINUTES_MS = 30_000;
const idOf = ({ id }: Order) => id;

/** Works out each card's height once for as long as its order stays the same. */
function cardHeights(
  staffId: number,
  rush: boolean,
  width: number,
  fontScale: number,
): (order: Order) => number {
  const known = new WeakMap<Order, number>();
  return (order) => {
    const height = known.get(order) ?? cardHeight(order, staffId, rush, width, fontScale);
    known.set(order, height);
    return height;
  };
}

/** The cards of the orders that are listed, as many side by side as there is room for. */
export function OrdersList({ orders, actions, startAgainFor, header, empty, refreshing, onRefresh }: Props) {
  const screen = useWindowDimensions();
  const columns = cardColumns(screen.width);
  const width = cellWidth(screen.width, columns);
  const draw = (order: Order) => <OrderCard order={order} width={width} {...actions} />;
  const { staffId, rush } = actions;
  const heightOf = cardHeights(staffId, rush, width, screen.fontScale);
  return (
    <Clock>
      <LongList
        items={orders}
        keyOf={idOf}
        heightOf={heightOf}
        draw={draw}
        columns={columns}
        startAgainFor={startAgainFor}
        header={header}
        empty={empty}
        roomBelow={FLOATING_ROOM}
        refreshing={refreshing}
        onRefresh={onRefresh}
      />
    </Clock>
  );
}

const Clock = ({ children }: { children: ReactNode }) => (
  <BoardClock value={useNow(MINUTES_MS)}>{children}</BoardClock>
);
