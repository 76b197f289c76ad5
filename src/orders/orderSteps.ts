import { listenerSet } from '../foundation/listenerSet';
import { newJobId, type NewOutboxJob, outbox } from '../foundation/offline/outbox';
import { isRefusal, reasonOf } from '../foundation/requests/failures';
import { type ApiEnvelope, jsonRequest } from '../foundation/requests/transport';
import { textOf } from '../foundation/text';
import type { OrderStatus, Row } from './orderRecords';
import { hasQueuedStep, markInCopies } from './queuedSteps';

/** Hears of each order that the back office has moved on: nobody needs to be reminded of it. */
export const onOrderMoved = listenerSet<[orderId: number]>();

/** How the rest of the money for a pickup came in: nothing was due, in cash, or to a bank account of the shop. */
export type PickupCollection = { via: 'paid' | 'cash' | 'upi'; bankAccountId?: number };

export type StepResult = {
  success: boolean;
  error?: string;
  /** Who packs the order, when that is why the step was refused. */
  heldByName?: string;
  /** The step waits on the phone for the connection. */
  queued?: boolean;
};

/**
 * Sends a step, also while the app believes itself offline. It waits on the phone when no answer comes,
 * and when an earlier step of the order waits there: the back office hears of them in their order.
 */
async function sendOrQueue(
  orderId: number,
  job: Pick<NewOutboxJob, 'id' | 'label' | 'dropOnRefusal'> & { part: string; body: object },
): Promise<ApiEnvelope | undefined> {
  const { part, ...rest } = job;
  const route = `/orders/${orderId}/${part}`;
  const isBehind = await hasQueuedStep(orderId);
  if (!isBehind) {
    try {
      return await jsonRequest(route, { method: 'POST', body: job.body });
    } catch (error) {
      if (isRefusal(error)) throw error;
    }
  }
  await outbox.enqueue({ ...rest, kind: 'rest', route, method: 'POST', page: 'orders' });
  await markInCopies(orderId);
  if (isBehind) void outbox.flush();
  return undefined;
}

/** Moves an order to its next status. The customer hears of it unless `notify` is off. */
export async function updateOrderStatus(
  orderId: number,
  status: OrderStatus,
  notify = true,
  packingPhotoUrl?: string,
  collection?: PickupCollection,
): Promise<StepResult> {
  try {
    const reply = await sendOrQueue(orderId, {
      id: newJobId('ost'),
      part: 'status',
      body: {
        status,
        notify,
        packing_photo_url: packingPhotoUrl || undefined,
        collected_via: collection?.via,
        bank_account_id: collection?.bankAccountId || undefined,
      },
      label: `Order #${orderId} -> ${status.replaceAll('_', ' ')}`,
      dropOnRefusal: true,
    });
    if (!reply) return { success: true, queued: true };
    onOrderMoved.tell(orderId);
    return { success: true };
  } catch (error) {
    const isHeld = isRefusal(error) && error.status === 409;
    return {
      success: false,
      error: reasonOf(error, isHeld ? 'Another staff member is packing this order.' : 'Status update failed'),
      heldByName: isHeld ? textOf(error.reply.held_by_name) || undefined : undefined,
    };
  }
}

/** Gives an order to a rider. A refusal of a queued one stays in the list of what waits. */
export async function assignRider(
  orderId: number,
  riderId: number,
): Promise<Omit<StepResult, 'heldByName'> & { rider_name?: string }> {
  try {
    const reply = await sendOrQueue(orderId, {
      id: newJobId('asg'),
      part: 'assign',
      body: { rider_id: riderId },
      label: `Order #${orderId} -> assign rider`,
    });
    if (!reply) return { success: true, queued: true };
    return { success: true, rider_name: textOf((reply.data as Row | null)?.rider_name) || undefined };
  } catch (error) {
    return { success: false, error: reasonOf(error, 'Could not assign rider') };
  }
}
