import { ackBatchAlert } from '../factory/batch/batchChanges';
import { receiveMaterial } from '../factory/stock/transfers';
import {
  askAndWait,
  showErrorAlert,
  showQuestionAlert,
  showSuccessAlert,
} from '../foundation/alerts/alertStore';
import { acceptWithoutPacking } from '../orders/steps/orderSteps';
import type { WriteEffect } from './effects';
import { countPendingOrders } from '../orders/pendingOrders';

async function acceptOrder(id: number): Promise<void> {
  const { success, error, heldByName } = await acceptWithoutPacking(id);
  if (success) return void countPendingOrders();
  showErrorAlert(`Order #${id} not accepted`, heldByName ? `${heldByName} ne ye order le liya` : error);
}

async function receiveAll(id: number): Promise<void> {
  const received = await receiveMaterial(id);
  if (received.success) return showSuccessAlert('Saved', 'Everything received.');
  if (!received.mayHaveSucceeded) return showErrorAlert('Not saved', received.error || 'Try again');
  // Ask here, because nothing else reminds the user once the notification is gone.
  const again = await askAndWait({
    title: 'No Answer',
    message: `${received.error}\n\nIt may be received all the same.`,
    answers: { yes: 'Try Again' },
    leave: 'Cancel',
  });
  if (again) await receiveAll(id);
}

const WRITES: Record<
  WriteEffect['do'],
  { run: (id: number) => Promise<void>; question: string; yes: string }
> = {
  'accept order': { run: acceptOrder, question: 'Accept order #', yes: 'Accept' },
  'receive transfer': { run: receiveAll, question: 'Receive everything of transfer #', yes: 'Receive' },
  'acknowledge alert': { run: ackBatchAlert, question: 'Alert seen for batch #', yes: 'Seen' },
};

/** Carries out the change that a link asks for, after a confirmation if one is needed. */
export function performLinkWrite({ do: what, id, asks }: WriteEffect): void {
  const { run, question, yes } = WRITES[what];
  const write = (): void => void run(id);
  if (!asks) return write();
  showQuestionAlert(`${question}${id}?`, 'The notification or link that you opened asks for this.', [
    { text: 'Cancel', style: 'cancel' },
    { text: yes, onPress: write },
  ]);
}
