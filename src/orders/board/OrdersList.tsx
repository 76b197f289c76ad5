import { type ReactNode, type ReactElement } from 'react';
import { useWindowDimensions } from 'react-native';
import { cellWidth, LongList } from '../../foundation/kit/LongList';
import { useNow } from '../../foundation/useNow';
import type { Order } from '../orderRecords';
import { BoardClock } from './BoardClock';
import { boardColumns } from './boardColumns';
import { type CardActions, cardHeight, OrderCard } from './OrderCard';

type Props = CardActions & {
  orders: readonly Order[];
  startAgainFor: string;
  header: ReactNode;
  empty: ReactElement;
  refreshing: boolean;
  onRefresh: () => void;
};

const MINUTES_MS = 30_000;
const idOf = ({ id }: Order) => id;

/** The cards of the orders that are listed, as many side by side as there is room for. */
export function OrdersList({
  orders,
  startAgainFor,
  header,
  empty,
  refreshing,
  onRefresh,
  ...actions
}: Props) {
  const screen = useWindowDimensions();
  const columns = boardColumns(screen.width);
  const width = cellWidth(screen.width, columns);
  const draw = (order: Order) => <OrderCard order={order} width={width} {...actions} />;
  const heightOf = (order: Order) => cardHeight(order, actions, width, screen.fontScale);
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
        refreshing={refreshing}
        onRefresh={onRefresh}
      />
    </Clock>
  );
}

const Clock = ({ children }: { children: ReactNode }) => (
  <BoardClock value={useNow(MINUTES_MS)}>{children}</BoardClock>
);
