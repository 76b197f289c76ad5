import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { queueOrder } from '../backoffice/slips.ts';
import { readLabel } from '../tests/readLabel.ts';
import { phone, until } from './phone.ts';
import { printedLabels } from './printedLabels.ts';

/** The phone of a packer, who also prints labels. */
const shop = phone({ staffId: 4 });
const { press, shows } = shop;

const half = () => {
  const katli = shop.office.shop.products.find(({ name }) => name === 'Kaju Katli')!;
  return katli.prices.find(({ pack_id }) => pack_id === 2)!;
};

async function openLabels(): Promise<void> {
  await shop.page.getByRole('tab', { name: 'Labels' }).click();
  await press('Kaju Katli');
  await press(/^500g/);
}

async function pairPrinter(): Promise<void> {
  await press('Connect Printer');
  await press('Scan for printers');
  await press('Connect Counter Label Printer');
  await shows('Connected');
  await press('Close');
}

test('a label is printed as in its preview, and its code leads back to the pack', async () => {
  await openLabels();
  await shop.page.getByLabel(`Label: Kaju Katli, ₹${half().price}`).waitFor();
  await pairPrinter();
  await press('5');
  await press('Print 5 labels');
  await press('Print 5 Labels');
  await shows('Print Complete');
  const [picture = ''] = await printedLabels(shop.page);
  const code = [half().quality_id, half().id].map((id) => String(id).padStart(6, '0')).join('');
  assert.equal(readLabel({ picture }), code);
  await press('OK');

  await press('Scan');
  const camera = shop.page.getByLabel('Code in front of the camera');
  await camera.fill(code);
  await camera.press('Enter');
  await shop.page.getByRole('button', { name: /^500g/, pressed: true }).waitFor();
});

test('the daily limit for labels also holds without a connection', async () => {
  shop.office.shop.labelLimit = 12;
  await openLabels();
  await pairPrinter();
  const print = async (count: number) => {
    await press(String(count));
    await press(`Print ${count} labels`);
    await press(`Print ${count} Labels`);
  };
  await print(10);
  await shows('Print Complete');
  await press('OK');
  // A second press within two seconds does not count.
  await shop.page.waitForTimeout(2100);
  await print(5);
  await shows('2 of your 12 labels are left today.');
  await press('OK');

  shop.office.faults.add({ kind: 'drop' });
  await shop.page.waitForTimeout(2100);
  await print(5);
  await shows(/^Offline: only 2 labels left today/);
  assert.deepEqual(
    shop.office.shop.labelPrints.map(({ fields }) => fields.copies),
    ['10'],
  );
});

test('the script that draws labels has no access to anything outside its own page', async () => {
  const probe = `globalThis.KVRLabel = { async label() {
    const tries = {
      storage: () => localStorage.length,
      cookies: () => document.cookie,
      app: () => parent.parent.document.title,
      call: () => new RTCPeerConnection(),
      network: () => fetch('${shop.office.url}/stolen'),
      picture: () => new Promise((resolve, reject) => Object.assign(new Image(), { onload: resolve, onerror: reject, src: '${shop.office.url}/stolen' })),
      away: () => { parent.parent.location = '${shop.office.url}/stolen'; },
    };
    const reached = [];
    for (const [name, attempt] of Object.entries(tries)) try { await attempt(); reached.push(name); } catch {}
    return { label: { pname: 'Reached ' + reached.length, price_text: reached.join() }, w_mm: 50, h_mm: 25 };
  } };`;
  shop.office.shop.printPacks['label-pack.js'] = { version: 'probe', text: probe };
  await openLabels();
  await shop.page.getByLabel(/^Label: Reached 0/).waitFor();
  assert.ok(!shop.office.requests.some((path) => path.includes('stolen')));
});

describe('two phones that print the shop’s slips', () => {
  const counter = phone({ staffId: 3, beside: shop });

  test('print each slip only once', async () => {
    await shop.page.getByRole('tab', { name: 'Account' }).click();
    await counter.press('Open My Account');
    for (const { page } of [shop, counter]) await page.getByRole('switch', { name: 'Print Station' }).click();
    const { orders, printQueue, slips } = shop.office.shop;
    queueOrder(shop.office.shop, orders[0]!, false);
    // Make the jobs so old that phones no longer leave them to the shop's computer.
    for (const job of printQueue.values()) job.timestamp = 0;
    await until(() => slips.length > 0 && !printQueue.size);
    assert.match(slips[0]!, new RegExp(`Order ${orders[0]!.order_no}`));
    // Give both phones time to check the queue again.
    await shop.page.waitForTimeout(6000);
    assert.equal(slips.length, 1);
  });
});
