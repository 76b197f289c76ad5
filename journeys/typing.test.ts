import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';
import { typeInto } from './typing.ts';

const owner = phone({ staffId: 1 });
const { press, shows, type } = owner;

async function openPage(name: RegExp): Promise<void> {
  await press('Open My Account');
  await press(name);
}

test('forms understand numbers and codes that are typed slowly, pasted or composed, with spaces and signs', async () => {
  const { page, office } = owner;
  await page.getByRole('tab', { name: /^Party/ }).click();
  await press('Customer');
  await type('Customer Name *', 'Neha Kapoor');
  await typeInto(page, 'Mobile Number * (10 digits)', '+91 98111 22233');
  await typeInto(page, 'WhatsApp (optional)', '९८१११२२२३३', { way: 'composed' });
  await typeInto(page, 'GSTIN (optional)', '27aap1k1zp', { way: 'composed' });
  await typeInto(page, 'GSTIN (optional)', 'fs482', { beforeEnd: 5 });
  await typeInto(page, 'Amount (+ they owe, − advance)', '− 1,500/-', { way: 'pasted' });
  await press('Save Customer');
  await shows('Neha Kapoor');
  const neha = office.shop.customers.at(-1)!;
  assert.deepEqual([neha.mobile, neha.gstin, neha.credit_balance], ['9811122233', '27AAPFS4821K1ZP', -1500]);

  await page.reload();
  await openPage(/^Expenses/);
  await press('New');
  await typeInto(page, 'Amount', '1,5000');
  await press('Save Expense');
  await shows('“1,5000” is not an amount.');
  await press('OK');
  await page.getByLabel('Amount', { exact: true }).fill('');
  await typeInto(page, 'Amount', 'Rs. 1,500.50');
  await press('Save Expense');
  await shows('Expense Recorded');
  assert.equal(office.shop.books.expenses.at(-1)?.amount, 1500.5);
});
