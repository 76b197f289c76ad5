import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone, until } from './phone.ts';

const staff = phone({ staffId: 3 });
const { press, shows, type } = staff;

const sunita = () => staff.office.shop.inbox.chats.find(({ wa_name }) => wa_name === 'Sunita Sharma')!;
const choose = (name: string) => staff.page.getByRole('menuitem', { name, exact: true }).click();

async function openSunita(): Promise<void> {
  await staff.page.getByRole('tab', { name: /^WhatsApp/ }).click();
  await press(/^Sunita Sharma/);
}

test('an order in a chat is billed at the counter’s prices', async () => {
  const { faults, shop } = staff.office;
  await openSunita();
  faults.add({ on: 'kq_wa_extract_order', kind: 'cut', times: 1 });
  await press('More options');
  await choose('Make Order from Chat');
  await shows(/^The chat could not be read\./);
  await press('Back');
  await press('More options');
  await choose('Make Order from Chat');
  await press('One more Kaju Katli');
  // The phone finds the customer even if this request fails.
  faults.add({ on: 'kq_check_customer', kind: 'drop', times: 1 });
  await press('Load into POS');
  await shows(/^Successfully loaded 2 items for Sunita Sharma/);
  await press('Go to POS Billing');
  await press(/^Open cart/);
  await press(/^Checkout,/);
  await staff.page.getByRole('radio', { name: 'Cash' }).click();
  await press('Save Bill');
  await shows('Bill Saved');

  const priceOf = (name: string, grams: number): number => {
    const { grades } = shop.products.find((product) => product.name === name)!;
    return (grades[0]!.price_per_kg * grams) / 1000;
  };
  const { fields } = shop.bills[0]!;
  assert.equal(fields.cust_name, 'Sunita Sharma');
  assert.equal(Number(fields.total_amount), priceOf('Kaju Katli', 1000) + priceOf('Motichoor Ladoo', 1000));
});

test('a payment request is sent only once, although its first answer is lost', async () => {
  const asked = () => sunita().messages.filter(({ message }) => message.startsWith('[Payment Request'));
  await openSunita();
  await press('Attach');
  await choose('Payment QR');
  await type('Amount (₹)', '1,000');
  staff.office.faults.add({ on: 'kq_wa_send_payment_qr', kind: 'cut', times: 1 });
  await press('Send UPI QR Card');
  await shows('No Answer');
  await press('OK');
  await press('Send UPI QR Card');
  await until(() => asked().length > 0);
  await staff.page.getByText('Send UPI QR Card').waitFor({ state: 'detached' });
  assert.deepEqual(
    asked().map(({ message }) => message),
    ['[Payment Request: ₹1,000]'],
  );
});
