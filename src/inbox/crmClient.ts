import { FALLBACK_UPI_ID, SHOP_NAME } from '../foundation/config';
import { type Outcome, outcomeWithoutData } from '../foundation/requests/outcome';
import { write } from '../foundation/requests/write';
import { textOf } from '../foundation/texts/text';
import { AI_READING_TIMEOUT_MS, fetchInboxData, postInboxSetting, sendToCustomer } from './inboxClient';

// Further chat functions of the back office. No page uses them yet.

/** A short summary of a chat by the AI assistant. */
export const fetchWhatsAppSummary = (waId: string, accountId = 1): Promise<string> =>
  fetchInboxData('kq_wa_summary', { wa_id: waId, account_id: accountId }, AI_READING_TIMEOUT_MS).then(
    ({ summary }) => textOf(summary),
    () => 'Could not summarize conversation.',
  );

/** What the back office knows about the chat's customer; null if it could not be loaded. */
export const fetchWhatsAppCrmSummary = (waId: string): Promise<unknown> =>
  fetchInboxData('kq_wa_get_crm_summary', { wa_id: waId }, AI_READING_TIMEOUT_MS).then(
    ({ summary }) => summary ?? null,
    () => null,
  );

export const setWhatsAppLeadStage = (waId: string, stage: string): Promise<Outcome> =>
  postInboxSetting('kq_wa_set_stage', { wa_id: waId, stage }, 'Failed to update lead stage');

export const saveWhatsAppReminder = (waId: string, remindAt: string, note = ''): Promise<Outcome> =>
  postInboxSetting(
    'kq_wa_set_reminder',
    { wa_id: waId, remind_at: remindAt, note },
    'Failed to save reminder',
  );

export const addWhatsAppNote = (waId: string, note: string): Promise<Outcome> =>
  outcomeWithoutData(write('kq_wa_add_note', { wa_id: waId, note: note.trim() }), 'Failed to add note');

/** Asks the customer to choose one of their addresses in the chat. */
export const sendWhatsAppInteractiveAddressList = (
  waId: string,
  bodyText = 'Select your delivery address from your saved addresses below:',
  addresses: readonly object[] = [],
): Promise<Outcome> =>
  sendToCustomer(
    'kq_wa_send_interactive_address_list',
    { wa_id: waId, body_text: bodyText, addresses: JSON.stringify(addresses) },
    'Failed to send address selector',
  );

/** Asks the customer to pay for an order in the chat. */
export const sendWhatsAppInteractiveOrderPayment = (
  waId: string,
  referenceId: string,
  bodyText: string,
  items: readonly object[],
  payee = { address: FALLBACK_UPI_ID, name: SHOP_NAME },
): Promise<Outcome> =>
  sendToCustomer(
    'kq_wa_send_interactive_order_payment',
    {
      wa_id: waId,
      reference_id: referenceId,
      body_text: bodyText,
      items: JSON.stringify(items),
      upi_vpa: payee.address,
      merchant_name: payee.name,
    },
    'Failed to send order payment drawer',
  );
