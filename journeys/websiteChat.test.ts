import assert from 'node:assert/strict';
import { test } from 'node:test';
import { advanceWebVisitor } from '../backoffice/inbox.ts';
import { phone } from './phone.ts';

const staff = phone({ staffId: 3 });
const { press, shows, type } = staff;
const visitor = () => staff.office.shop.inbox.chats.find(({ live }) => live?.online)!;

test('a visitor of the website is followed live, gets a cart and becomes a customer, on a bad connection', async () => {
  const { shop, faults } = staff.office;
  await staff.page.getByRole('tab', { name: /^WhatsApp/ }).click();
  await staff.page.getByRole('tab', { name: /^Website/ }).click();
  await press(/^Pooja K/);
  await shows('Now: Sugar Free Sweets');
  advanceWebVisitor(shop);
  await shows('Now: Anjeer Barfi');
  advanceWebVisitor(shop);
  await shows('Checkout opened');

  // The visitor gets the cart, but the phone does not get the answer.
  faults.add({ on: 'kq_send_whatsapp_message', kind: 'cut', times: 1 });
  await press('Build Cart');
  await type('Search product', 'anjeer barfi');
  await staff.page.getByRole('checkbox', { name: 'Anjeer Barfi', exact: true }).click();
  await press('Send (1)');
  await shows('Network error. Check your connection.');
  await press('Send (1)');
  await shows('Cart for you');
  await shows('1 × 500g');
  assert.equal(visitor().messages.filter(({ web_cards }) => web_cards).length, 1);

  // The customer is added, but neither that answer nor the search for the customer arrives.
  faults.add({ on: /\/crm$/, kind: 'cut', after: 1, times: 2 });
  await press('Save the guest as a customer');
  await type('Customer Full Name *', 'Pooja Kale');
  await type('WhatsApp / Mobile Number *', '98230 11223');
  await press('Save Contact & Start Chat');
  await press('OK');
  await press('Save Contact & Start Chat');
  await staff.page.getByText('Guest Visitor').waitFor({ state: 'detached' });
  const [customer, ...others] = shop.customers.filter(({ mobile }) => mobile === '9823011223');
  assert.deepEqual([visitor().erp_customer_id, others], [customer!.id, []]);
});
