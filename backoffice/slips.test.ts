import { readLabel } from '../tests/readLabel.ts';
import { printQueuedSlips } from './receiptPrinter.ts';
import { createShop, type Shop } from './shop.ts';
import { queueBatch, queueBill, queueOrder, removeOrderSlips } from './slips.ts';

let shop: Shop;
beforeEach(() => {
  shop = createShop();
});

/** The texts of the printed slips, with single spaces between words. */
async function printed(): Promise<string[]> {
  await printQueuedSlips(shop);
  return shop.slips.map((text) => text.replace(/ +/g, ' '));
}

/** 250 g of a sweet and three pieces of another, for ₹385. */
function sell(fields: Record<string, string>): void {
  const line = (name: string, grams: number, amount: number) => {
    const { grades } = shop.products.find((one) => one.name === name)!;
    const [{ id, quality_name }] = grades as [(typeof grades)[0]];
    return { product: name, quality_name, quality_id: id, grams, amount, pack_id: '', qty: 1 };
  };
  const cart = JSON.stringify([line('Kaju Katli', 250, 280), line('Ukadiche Modak', 3000, 105)]);
  const bill = { id: 1, no: 'GST/1', at: Date.now(), prints: 0 };
  const sold = { ...bill, fields: { cart, subtotal: '385', total_amount: '385', ...fields } };
  shop.bills.push(sold);
  queueBill(shop, sold);
}

test('a receipt says what was collected, for what and how', async () => {
  sell({
    bill_discount: '7.5',
    total_amount: '378',
    pay_cash: '30',
    pay_upi: '348',
    prev_due_paid: '1395',
    prev_due_upi: '1395',
  });
  const [slip] = await printed();
  expect(slip).toMatch(/Premium, 250 g 280\.00\nUkadiche Modak Regular, 3 Pcs 105\.00/);
  expect(slip).toMatch(/Discount -7\.50\nRounding 0\.50\nTOTAL Rs 378\.00\n/);
  expect(slip).toMatch(/Paid on account 1,395\.00\nCash 30\.00\nUPI 1,743\.00\n/);
});

test('a receipt deducts the customer’s advance from what is still to pay', async () => {
  const customer = shop.customers.find(({ credit_balance }) => credit_balance === 0)!;
  customer.credit_balance = -100;
  sell({ cust_mobile: customer.mobile, pay_cash: '85', pay_credit: '300' });
  const [slip] = await printed();
  expect(slip).toMatch(/\nFrom advance, or paid since 100\.00\nUdhaar, still to pay 200\.00\n/);
});

test('a GST bill is a tax invoice', async () => {
  sell({ gst_type: 'gst', cust_gstin: '27AAPFS4821K1ZP', pay_credit: '385' });
  const [slip] = await printed();
  expect(slip).toMatch(/GSTIN 27\w{13}\nTAX INVOICE\n[^]*Bill GST\/1\n[^]*\nHSN 17049090, GST 5%\n/);
  expect(slip).toMatch(/Taxable at 5% 366\.67\nCGST 2\.5% 9\.17\nSGST 2\.5% 9\.17\n/);
  expect(slip).toContain('GSTIN 27AAPFS4821K1ZP');
  sell({ gst_type: 'gst', cust_gstin: '24AAPFS4821K1ZV' });
  expect((await printed()).at(-1)).toMatch(/Taxable at 5% 366\.67\nIGST 5% 18\.33\n/);
});

test('the charge for packing an order has a line of its own', async () => {
  const order = shop.orders.find(({ is_booking }) => !is_booking)!;
  order.total_amount += 50;
  queueOrder(shop, { ...order, fields: { packaging: '50' } }, false);
  const [slip] = await printed();
  expect(slip).toMatch(/\nPacking 50\.00\n/);
  expect(slip).not.toContain('Rounding');
});

test('the slips of a gift name its receiver and show no prices', async () => {
  const order = shop.orders.find(({ receiver_mobile }) => receiver_mobile)!;
  queueOrder(shop, order, true);
  queueOrder(shop, order, false);
  for (const slip of await printed()) {
    expect(slip).toMatch(/Maria Fernandes, 9823045671\n[^]*\nGift from Joseph D'Souza\n/);
    expect(slip).not.toContain(order.customer_mobile);
    // The receiver must not see the price.
    expect(slip).not.toContain('.00');
  }
});

test('the slips of a booking show its date, and its bill shows what is still to pay', async () => {
  const order = shop.orders.find(({ is_booking }) => is_booking)!;
  Object.assign(order, { scheduled_at: '2026-12-27 18:30' });
  queueOrder(shop, order, false);
  queueOrder(shop, order, true);
  const [bill, ticket] = await printed();
  expect(bill).toMatch(/TOTAL Rs 50,400\.00\nAdvance paid 20,000\.00\nSTILL TO PAY 30,400\.00/);
  for (const slip of [bill, ticket]) expect(slip).toContain('FOR Sun, 27 Dec, 6:30 pm\n');
  expect(ticket).not.toContain('.00');
});

test('the code on the slip of a batch is the batch’s number', async () => {
  const papers: { picture: string }[] = [];
  shop.pushes.streams.set('counter', (news) => papers.push((news as { paper: { picture: string } }).paper));
  const [batch] = shop.factory.batches;
  queueBatch(shop, batch!);
  const [slip] = await printed();
  expect(readLabel(papers[0]!)).toBe(`B-${batch!.id}`);
  expect(slip).toContain(`${batch!.recipe.makes.product_name} ${batch!.output_qty} Kg\n`);
});

test('text for which the printer has no letters is printed as a picture', async () => {
  sell({ cust_name: 'प्रिया देशपांडे', notes: 'कम मीठा, डिब्बे पर "शुभ विवाह"' });
  const papers: { picture: string }[] = [];
  shop.pushes.streams.set('counter', (news) => papers.push((news as { paper: { picture: string } }).paper));
  const [slip] = await printed();
  expect(slip).toMatch(/▓\n▓\nThank you/);
  expect(papers[0]!.picture.match(/h1v1h-1z/g)!.length).toBeGreaterThan(1000);
});

test('only the header and the last line of a slip are centred', async () => {
  sell({});
  const papers: { picture: string }[] = [];
  shop.pushes.streams.set('counter', (news) => papers.push((news as { paper: { picture: string } }).paper));
  await printed();
  const lines = [...papers[0]!.picture.matchAll(/<text x="(\d+)"[^>]*>([^<]*)/g)];
  const left = lines.filter(([, x]) => x === '0').map(([, , words]) => words);
  expect(left[0]).toMatch(/^-+$/);
  expect([left.length, left.at(-1)]).toEqual([lines.length - 3, expect.stringMatching(/^-+$/)]);
});

test('the waiting slips of a cancelled order are not printed', async () => {
  const [gone, left] = shop.orders;
  for (const order of [gone!, left!, gone!]) queueOrder(shop, order, true);
  removeOrderSlips(shop, gone!);
  expect(await printed()).toEqual([expect.stringContaining(`Order ${left!.order_no}`)]);
});
