import { textOf } from '../foundation/text';
import { write } from './factoryRequests';
import { type Outcome, outcomeOf } from './outcome';

/** What arrived of a transfer, for the grades where it is not what was sent. */
export type ReceivedItem = { quality_id: number; qty: number };

/** Takes in what the shop sent; without items everything has arrived. `loss` says what is missing. */
export const receiveMaterial = (
  transferId: number,
  items?: ReceivedItem[],
): Promise<Outcome<{ status: string; loss: string }>> =>
  outcomeOf(
    write(`/factory/receive/${transferId}`, items && { items }).then((reply) => ({
      status: textOf(reply?.status),
      loss: textOf(reply?.lossNote),
    })),
    'Could not save',
  );
