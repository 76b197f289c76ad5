import type { FactoryBatch } from '../foundation/records/factoryBatch';
import { createEmitter } from '../foundation/turns/createEmitter';
import type { Order } from '../foundation/records/orderRecords';
import type { PageKey } from '../pages/pages';

/** A batch with at least the fields that a push contains, in case the batch itself cannot be loaded. */
export type IncomingBatch = Pick<
  FactoryBatch,
  | 'id'
  | 'batch_no'
  | 'recipe_id'
  | 'recipe_name'
  | 'product_name'
  | 'output_qty'
  | 'unit'
  | 'status'
  | 'priority'
  | 'notes'
  | 'ingredients'
> &
  Partial<FactoryBatch>;

/** An alert about a batch that was stopped or changed while it waits or cooks. */
export type FactoryBatchAlert = {
  batch_id: number;
  batch_no: string;
  /** Shown because cooks know a batch by its product, and not by its number. */
  product_name?: string;
  alert: 'stop' | 'changed';
  message: string;
};

/** What a page should show when it opens, such as one of its tabs. */
export type PageParams = Record<string, string | undefined>;

/**
 * An order to show on a card, complete or with the few fields of a push. `isAsked`: the user wants to see this
 * order, so the app's own card shows it even if the phone has a native one.
 */
export const onIncomingOrder = createEmitter<[order: Order, isAsked?: boolean]>(
  '[Notifications] Order Listener error:',
);

export const onIncomingFactoryBatch = createEmitter<[batch: IncomingBatch]>(
  '[Notifications] Factory Batch Listener error:',
);

export const onFactoryBatchAlert = createEmitter<[alert: FactoryBatchAlert]>(
  '[Notifications] Factory alert listener error:',
);

/** The user has followed a notification or link to a page. */
export const onNavigateRequest = createEmitter<[page: PageKey, params: PageParams]>(
  '[Notifications] Navigate error:',
);
