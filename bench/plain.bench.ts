import { fetchPosCatalog } from '../src/catalogue/catalogue';
import { filterProducts } from '../src/catalogue/productSearch';
import { reuseUnchanged } from '../src/foundation/data/reuseUnchanged';
import { knownCustomers } from '../src/customers/knownCustomers';
import { newJobId, outbox } from '../src/foundation/offline/outbox';
import type { CatalogProduct } from '../src/foundation/records/catalogRecords';
import type { Customer } from '../src/foundation/records/customerRecords';
import { keepToken } from '../src/foundation/session/token';
import { demoPrinters } from '../src/platform/bluetooth.web';
import { usePOSStore } from '../src/counter/cart/cartStore';
import { connectPrinter, sendRaw, usePrinterLink } from '../src/printing/labelPrinter';
import { jobFromBase64 } from '../src/printing/tspl';
import { productBookRows, productSections } from '../src/products/productBookRows';
import { refreshProductsList } from '../src/products/productsClient';
import { fetchPurchaseInit } from '../src/purchases/purchasesClient';
import { searchPurchasableItems } from '../src/purchases/search/itemSearch';

/** More precise than the tests' clock, which only has whole milliseconds. */
const now = (): number => Number(process.hrtime.bigint()) / 1e6;

/** The median of several runs in milliseconds, so that a single slow one does not count. */
async function timed(run: () => unknown, runs = 9): Promise<number> {
  const times: number[] = [];
  for (let index = 0; index < runs; index++) {
    const start = now();
    await run();
    times.push(now() - start);
  }
  return times.toSorted((one, other) => one - other)[Math.floor(runs / 2)] ?? 0;
}

const print = (name: string, value: number): void => {
  process.stdout.write(`${name}: ${value.toFixed(2)} ms\n`);
};

/** The text after each keystroke. */
const keystrokes = (text: string): string[] => Array.from(text, (_, index) => text.slice(0, index + 1));

beforeAll(() => keepToken(office.tokenFor(1)));

test('the phone’s queues', async () => {
  const customers = Array.from({ length: 2500 }, (_, index): Customer => ({
    id: index + 1,
    name: `Customer ${index} Kulkarni`,
    mobile: `98${String(index * 37).padStart(8, '0')}`,
    credit_balance: 0,
    address: `${index} Laxmi Road, Pune`,
  }));
  await knownCustomers.merge(customers);
  const typed = keystrokes('kulkarni 98');
  const search = await timed(async () => {
    for (const text of typed) await knownCustomers.search(text);
  });
  print('customer search over 2,500 customers, each keystroke', search / typed.length);

  const job = () => ({
    id: newJobId('stock'),
    kind: 'action' as const,
    action: 'kq_staff_heartbeat',
    params: { device_info: 'bench' },
    record: null,
    label: 'Count',
    page: 'products',
  });
  for (let index = 0; index < 499; index++) await outbox.enqueue(job());
  const start = now();
  await outbox.enqueue(job());
  print('queueing the 500th outbox job', now() - start);
  const replay = now();
  expect(await outbox.flush()).toEqual({ applied: 500, failed: 0 });
  print('replaying 500 jobs against the demo back office', now() - replay);
});

test('the counter with 5,000 products', async () => {
  office.stock(5000);
  const { products } = await fetchPosCatalog(true);
  expect(products).toHaveLength(5000);
  filterProducts(products, 'all', 'k');
  const typed = keystrokes('kaju katli 250');
  const search = await timed(() => typed.forEach((text) => filterProducts(products, 'all', text)));
  print('filterProducts over 5,000 products, each keystroke of "kaju katli 250"', search / typed.length);

  const store = usePOSStore.getState();
  const add = (product: CatalogProduct | undefined): void => {
    if (product) store.quickAdd(product);
  };
  products.slice(0, 199).forEach(add);
  const start = now();
  add(products[199]);
  print('adding the 200th line', now() - start);
  expect(usePOSStore.getState().getActiveCart()).toHaveLength(200);

  store.resetStore();
  for (let bill = 0; bill < 10; bill++) {
    if (bill) store.addNewBill();
    products.slice(bill * 50, bill * 50 + 50).forEach(add);
  }
  const dearer = products.map((product) => ({
    ...product,
    variation_prices: [],
    qualities: product.qualities.map((grade) => ({ ...grade, price_per_kg: grade.price_per_kg + 10 })),
  }));
  const reprice = now();
  expect(store.repriceFromCatalog(dearer)).toBe(500);
  print('repricing ten open bills of 50 lines', now() - reprice);
});

test('the product book with 5,000 products', async () => {
  office.stock(5000);
  const { products, categories } = await refreshProductsList();
  const list = (search: string) =>
    productBookRows(productSections(products, categories, { categoryId: 0, onlyLow: false, search }), 1);
  list('k');
  const typed = keystrokes('kaju katli');
  const search = await timed(() => typed.forEach(list));
  print('listing what is found in 5,000 products, each keystroke of "kaju katli"', search / typed.length);
  print('listing all of them by their categories', await timed(() => list('')));
  const again = JSON.parse(JSON.stringify(products)) as typeof products;
  print('finding out that a fresh book says nothing new', await timed(() => reuseUnchanged(products, again)));
});

test('the items of purchases with 1,000 products', async () => {
  office.stock(1000);
  const { products } = await fetchPurchaseInit();
  const start = now();
  searchPurchasableItems(products, 'kaj');
  print('the first search, which learns the names', now() - start);
  const typed = keystrokes('kajoo roastd 240');
  const search = await timed(() => typed.forEach((text) => searchPurchasableItems(products, text)));
  print('finding roughly spelt items in 1,000 products, each keystroke', search / typed.length);
});

test('a label of 100 × 150 mm', async () => {
  const rows = 1200;
  const dots = Array.from({ length: rows * 100 }, (_, at) => String.fromCharCode((at * 37) & 0xff)).join('');
  const drawn = btoa(`SIZE 100 mm,150 mm\r\nCLS\r\nBITMAP 0,0,100,${rows},0,${dots}\r\nPRINT 1,1\r\n`);
  print('reading its job from base64', await timed(() => jobFromBase64(drawn)));
  await connectPrinter({ id: 'counter', name: 'Counter' });
  expect(usePrinterLink.getState().packetSize).toBe(247);
  const job = jobFromBase64(drawn);
  print('sending it to the demo printer in packets of 247 bytes', await timed(() => sendRaw(job), 3));
  expect(demoPrinters.counter.labels).toHaveLength(3);
});
