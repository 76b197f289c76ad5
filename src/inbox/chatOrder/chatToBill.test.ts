import fc from 'fast-check';
import { katli, modak } from '../../../tests/examples';
import { withQty } from '../../catalogue/pricing';
import { usePOSStore } from '../../counter/cart/cartStore';
import { openBillsIn, workIn } from '../../counter/cart/draftBills';
import type { OpenBill } from '../../counter/checkout/checkoutState';
import { GUEST_CUSTOMER } from '../../foundation/records/customerRecords';
import { keepToken } from '../../foundation/session/token';
import { fetchWhatsAppChats } from '../inboxClient';
import { type BegunOrder, keepBegun, orderIn } from './begunOrder';
import { type ChatOrderLine, orderLineOf } from './chatOrder';
import { loadOrderIntoBill } from './chatOrderActions';

// A customer writes, the staff change her order in its sheet, and the counter changes it in the bill: whoever spoke last
// about some goods holds.

const store = usePOSStore.getState();
const GOODS = [katli, { ...katli, id: 99, name: 'Barfi' }, { ...modak, packs: [] }];
type Amount = { grams: number; qty: number };
type Wishes = Record<number, Amount>;

const lineOf = (nth: number, { grams, qty }: Amount): ChatOrderLine =>
  withQty(orderLineOf(GOODS[nth]!, grams), qty);
const linesOf = (wishes: Wishes): ChatOrderLine[] =>
  Object.entries(wishes).map(([nth, amount]) => lineOf(Number(nth), amount));
const held = (lines: readonly ChatOrderLine[]): string[] =>
  lines.map((line) => `${line.qty} × ${line.product_name} ${line.grams / line.qty}`).toSorted();

const amount = fc.record({ grams: fc.constantFrom(250, 500, 1000), qty: fc.integer({ min: 1, max: 3 }) });
const DOINGS = [
  'says',
  'says',
  'takes back',
  'sheet',
  'told',
  'cart',
  'weight',
  'other',
  'restart',
  'sold',
] as const;
const step = fc.record({ does: fc.constantFrom(...DOINGS), nth: fc.nat(2), amount });

test('a bill holds what its customer wants by the last word about it, in the chat, in the sheet or in the cart', async () => {
  await keepToken(office.tokenFor(3));
  const sunita = (await fetchWhatsAppChats()).find(({ wa_name }) => wa_name === 'Sunita Sharma')!;
  const hers = (): OpenBill | undefined =>
    usePOSStore.getState().bills.find(({ from_chats }) => from_chats?.length);

  await fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 3, maxLength: 10 }), async (steps) => {
      store.resetStore();
      keepBegun(sunita, undefined);
      let said: Wishes = {};
      let wants: Wishes = {};
      let sales = 0;
      /** Opens the sheet of what is read, and loads what stands there then. */
      async function load(lines: ChatOrderLine[], change = (order: BegunOrder) => order): Promise<void> {
        const order = change(orderIn(sunita, { lines, sales: `${sales}` }, '2026-12-29'));
        keepBegun(sunita, order);
        const { address, payment, isPart, begunAt } = order;
        await loadOrderIntoBill(sunita, order.lines, GOODS, jest.fn(), {
          address,
          payment,
          isPart,
          order: begunAt,
        });
        expect(held(hers()!.cart)).toEqual(held(linesOf(wants)));
      }
      const without = (wishes: Wishes, nth: number): Wishes =>
        Object.fromEntries(Object.entries(wishes).filter(([one]) => Number(one) !== nth));

      for (const {
        does,
        nth,
        amount: { grams, qty },
      } of steps) {
        const wish = { grams: nth === 2 ? 1000 : grams, qty };
        const was = wants[nth];
        const bill = hers();
        const line = bill?.cart.find(({ product_id }) => product_id === GOODS[nth]!.id);
        if (does === 'says' && JSON.stringify(said[nth]) !== JSON.stringify(wish)) {
          said = { ...said, [nth]: wish };
          wants = { ...wants, [nth]: wish };
          await load(linesOf(said));
        }
        if (does === 'takes back' && said[nth] && Object.keys(without(wants, nth)).length) {
          said = without(said, nth);
          wants = without(wants, nth);
          if (Object.keys(said).length) await load(linesOf(said));
          else
            await load([], (order) => ({
              ...order,
              lines: order.lines.filter(({ product_id }) => product_id !== GOODS[nth]!.id),
            }));
        }
        if (does === 'sheet' && was) {
          wants = { ...wants, [nth]: { ...was, qty } };
          await load([], (order) => ({
            ...order,
            lines: order.lines.map((one) => (one.product_id === GOODS[nth]!.id ? withQty(one, qty) : one)),
          }));
        }
        // The customer is told of it, and it is loaded later.
        if (does === 'told')
          keepBegun(sunita, orderIn(sunita, { lines: [], sales: `${sales}` }, '2026-12-29'));
        if (does === 'other') {
          store.addNewBill();
          store.setCustomer({ ...GUEST_CUSTOMER, name: 'Somebody else' });
          store.quickAdd(modak);
        }
        if (does === 'restart') {
          const state = workIn(usePOSStore.getState());
          if (state) usePOSStore.setState(openBillsIn(structuredClone(state))!);
        }
        if (!bill || !line) continue;
        store.switchBill(bill.id);
        if (does === 'cart' && (qty < 3 || bill.cart.length > 1)) {
          store.adjustQty(line.line_id, (qty % 3) - line.qty);
          wants = qty % 3 ? { ...wants, [nth]: { ...was!, qty: qty % 3 } } : without(wants, nth);
        }
        if (does === 'weight' && nth < 2) {
          store.updateLineGrams(line.line_id, 800);
          wants = { ...wants, [nth]: { grams: 800, qty: 1 } };
        }
        if (does === 'sold') {
          store.finalizeCheckout(bill.id);
          [said, wants] = [{}, {}];
          sales++;
        }
      }
    }),
    { numRuns: Number(process.env.RUNS ?? 60), ...(process.env.SEED && { seed: Number(process.env.SEED) }) },
  );
});
