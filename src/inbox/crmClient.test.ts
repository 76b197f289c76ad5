/*
 * Runs the chat functions of `crmClient` against prepared answers and checks what they send and
 * what they return. Each table row holds the action name, a call, the fields that must be sent,
 * the `data` of the answer and the expected result. One test body serves all the rows: it prepares
 * the answer, makes the call and then reads the form fields of the last `fetch`.
 */
import { keepToken } from '../foundation/session/token';
import {
  addWhatsAppNote,
  fetchWhatsAppCrmSummary,
  fetchWhatsAppSummary,
  saveWhatsAppReminder,
  sendWhatsAppInteractiveAddressList,
  sendWhatsAppInteractiveOrderPayment,
  setWhatsAppLeadStage,
} from './crmClient';

const WHO = '919822039595';

beforeEach(() => keepToken(office.tokenFor(1)));

// The `sent` values are strings even for numbers and lists, because they are compared with decoded
// form fields: account 1 is '1', and the address list is its JSON text.
test.each<[string, () => Promise<unknown>, sent: Record<string, string>, answer: object, result: unknown]>([
  [
    'kq_wa_summary',
    () => fetchWhatsAppSummary(WHO),
    { account_id: '1' },
    { summary: 'Wants katli.' },
    'Wants katli.',
  ],
  ['kq_wa_get_crm_summary', () => fetchWhatsAppCrmSummary(WHO), {}, {}, null],
  ['kq_wa_set_stage', () => setWhatsAppLeadStage(WHO, 'won'), { stage: 'won' }, {}, { success: true }],
  [
    'kq_wa_set_reminder',
    () => saveWhatsAppReminder(WHO, '2027-01-05 10:00'),
    { remind_at: '2027-01-05 10:00', note: '' },
    {},
    { success: true },
  ],
  ['kq_wa_add_note', () => addWhatsAppNote(WHO, ' No sugar '), { note: 'No sugar' }, {}, { success: true }],
  [
    'kq_wa_send_interactive_address_list',
    () => sendWhatsAppInteractiveAddressList(WHO, undefined, [{ id: 3 }]),
    {
      body_text: 'Select your delivery address from your saved addresses below:',
      addresses: '[{"id":3}]',
    },
    {},
    { success: true },
  ],
  [
    'kq_wa_send_interactive_order_payment',
    () => sendWhatsAppInteractiveOrderPayment(WHO, 'r1', 'Pay', [], { address: 'shop@upi', name: 'Shop' }),
    { reference_id: 'r1', body_text: 'Pay', items: '[]', upi_vpa: 'shop@upi', merchant_name: 'Shop' },
    {},
    { success: true },
  ],
])('%s', async (action, run, sent, answer, result) => {
  const fetching = jest.spyOn(globalThis, 'fetch');
  // Has to be in place before `run()`; `times: 1` keeps the answer from reaching the next row's
  // request.
  office.faults.add({ kind: 'text', text: JSON.stringify({ success: true, data: answer }), times: 1 });
  expect(await run()).toEqual(result);
  const fields = Object.fromEntries(new URLSearchParams(String(fetching.mock.lastCall![1]!.body)));
  expect(fields).toMatchObject({ action, wa_id: WHO, ...sent });
  fetching.mockRestore();
});
