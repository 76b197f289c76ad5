import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone, until } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press, shows, type } = owner;

async function openPage(name: RegExp): Promise<void> {
  await press('Open My Account');
  await press(name);
}

test('a customer’s plan is paused over a holiday and resumed after it', async () => {
  const statuses = () =>
    owner.office.shop.subscriptions
      .filter((row) => row.customer_name === 'Usha Menon')
      .map(({ status }) => status);
  await openPage(/^Subscriptions/);
  await press(/^Tomorrow \(/);
  await shows('Usha Menon');
  await press(/^Plans/);
  await press('Pause Usha Menon, Daily');
  await shows('Paused: Usha Menon · today’s #7187 still goes out');
  await press(/^Tomorrow/);
  await shows('Hotel Annapurna');
  assert.equal(await owner.page.getByText('Usha Menon', { exact: true }).count(), 0);
  assert.deepEqual(statuses(), ['paused', 'paused']);

  await press(/^Plans/);
  await type('Search customer, mobile or product', 'usha');
  await press('Resume Usha Menon, Daily');
  await owner.page.getByRole('button', { name: 'Pause Usha Menon, Daily' }).waitFor();
  assert.deepEqual(statuses(), ['active', 'active']);
});

test('a refund is sent through the payment gateway, the customer is notified, and the money arrives', async () => {
  await openPage(/^Online Payments/);
  await press(/Refund via Cashfree/);
  await shows('₹1,380 Ritu Khandelwal ko unke original payment method pe wapas bhejein?');
  await press('Refund ₹1,380');
  await shows('Customer ko WhatsApp pe bata diya.');
  await press('OK');
  // Another refund has this button already. The button of the refund that was just sent appears above it.
  await until(async () => (await owner.page.getByRole('button', { name: /Check Status/ }).count()) === 2);
  await press(/Check Status/);
  await shows('Refunded');
  await press('OK');
  await shows('Ref CF71820');
});

test('the order in which phones ring is changed and saved', async () => {
  const order = () =>
    owner.page
      .getByRole('button', { name: / rings earlier$/ })
      .evaluateAll((buttons) => buttons.map((button) => button.getAttribute('aria-label')?.split(' ')[0]));
  await openPage(/^Order Alerts/);
  await press('Kavita Joshi rings earlier');
  await press('Kavita Joshi rings earlier');
  await press('45 sec');
  await press('Save');
  await owner.page.getByRole('button', { name: 'Save' }).waitFor({ state: 'detached' });
  assert.deepEqual(owner.office.shop.orderAlerts.order.slice(0, 3), [4, 2, 3]);

  await press('Back');
  await press(/^Order Alerts/);
  await shows('Kavita Joshi');
  assert.deepEqual(await order(), ['Kavita', 'Arjun', 'Suresh']);
  assert.equal(await owner.page.getByRole('button', { name: '45 sec' }).getAttribute('aria-pressed'), 'true');
});
