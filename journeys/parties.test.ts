import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone, until } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press, shows, type } = owner;
const openTab = (name: RegExp) => owner.page.getByRole('tab', { name }).click();

/** Chooses everything of the first product on a bill. */
async function takeBack(): Promise<void> {
  await press('Return Items');
  await press(/^All of /);
}

test('goods are returned for cash and for less udhaar, and the rest is paid offline', async () => {
  const { office, page } = owner;
  await openTab(/^Party/);
  await type('Search party by name, mobile, city, GST', '98221 18785');
  await press(/^Anjali Gokhale, To Collect ₹1,815/);

  await press(/^\w+\/\d+, ₹[\d,]+$/);
  await takeBack();
  await press('Save');
  await press('Yes, Return');
  await shows(/^Give ₹[\d,]+ cash back from the counter\.$/);
  await press('Done');
  await page.getByRole('button', { name: 'Back' }).last().click();

  await press(/due$/);
  await takeBack();
  await page.getByRole('radio', { name: 'Adjust in Udhaar' }).click();
  await press('Save & Print');
  await press('Yes, Return');
  await shows(/taken off Anjali Gokhale's udhaar\.$/);
  await press('Done');
  await page.getByRole('button', { name: 'Back' }).last().click();
  const [cash, credit] = office.shop.returns;
  assert.deepEqual([cash?.mode, credit?.mode], ['Cash', 'Credit']);
  const left = `₹${(1815 - credit!.total).toLocaleString('en-IN')}`;
  await shows(left);

  await press('Receive');
  await press('Full amount');
  office.faults.add({ kind: 'drop' });
  await press(`Record ${left}`);
  await shows('Payment saved on phone');
  await press('OK');
  assert.equal(office.shop.receipts.length, 0);
  office.faults.clear();
  await shows('Settled');
  await until(() => office.shop.receipts.length > 0);
  assert.deepEqual(
    office.shop.receipts.map(({ amount }) => amount),
    [1815 - credit!.total],
  );
});

test('a chosen chip scrolls into view, when its row opens and when only its edge was tapped', async () => {
  const { page } = owner;
  const isWhole = (name: RegExp) => async () => {
    const chip = await page.getByRole('button', { name }).boundingBox();
    return !!chip && chip.x >= 0 && chip.x + chip.width <= page.viewportSize()!.width;
  };
  await openTab(/^Orders/);
  await until(isWhole(/Active \(\d+\)$/));
  await openTab(/^Party/);
  await press(/^Anjali Gokhale/);
  await page.getByRole('button', { name: /^Activity \(\d/ }).tap({ position: { x: 12, y: 16 } });
  await until(isWhole(/^Activity/));
});

test('a supplier’s bills show what was delivered', async () => {
  await openTab(/^Party/);
  await press(/^To Pay/);
  await press(/^Konkan Kaju Udyog/);
  await press(/^PUR-\d+, .*payable$/);
  await shows('SUPPLIER DETAILS');
  await shows('Kaju (Cashews)');
  await shows('Balance Payable:');
});

test('bills that were saved offline are at the top of the list, and get their numbers when they are sent', async () => {
  const { office, page } = owner;
  const bill = (name: RegExp) => page.getByRole('button', { name }).first();
  await openTab(/^Bills/);
  await bill(/^\w+\/4100/).waitFor();
  await openTab(/^POS/);
  await page.getByRole('button', { name: 'Add Kaju Katli', exact: true }).first().waitFor();
  office.faults.add({ kind: 'drop' });
  for (const goods of ['Kaju Katli', 'Milk Peda']) {
    await press(`Add ${goods}`);
    await press(/^Open cart/);
    await press(/^Checkout,/);
    await press('Save Bill');
    await press(/^Next Bill/);
  }
  await openTab(/^Bills/);
  await bill(/^OFF-\d+, Guest, .*OFFLINE$/).waitFor();
  assert.equal(await page.getByRole('button', { name: /OFFLINE$/ }).count(), 2);

  // The page stays open while the phone sends the bills.
  office.faults.clear();
  await bill(/^CASH\/4102, Guest, .*PAID$/).waitFor();
  assert.equal(await page.getByRole('button', { name: /OFFLINE$/ }).count(), 0);
  assert.equal(office.shop.bills.length, 2);
});
