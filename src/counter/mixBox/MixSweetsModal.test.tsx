import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { answerAlert, currentAlert } from '../../../tests/currentAlert';
import { press, type } from '../../../tests/fingers';
import { fetchPosCatalog } from '../../catalogue/catalogue';
import type { PosCatalog } from '../../foundation/records/catalogRecords';
import { keepToken } from '../../foundation/session/token';
import { mixLines } from '../../catalogue/pricing';
import { mixOptions } from './mixRules';
import { MixSweetsModal } from './MixSweetsModal';
import { fetchMixes, rememberCustomerMixes, saveMix } from './savedMixes';

type Props = Parameters<typeof MixSweetsModal>[0];

let catalogue: PosCatalog;
const onSave = jest.fn<void, Parameters<Props['onSave']>>();

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  catalogue = await fetchPosCatalog(true);
  onSave.mockClear();
});

const builder = (props: Partial<Props> = {}) => (
  <MixSweetsModal
    visible
    products={catalogue.products}
    categories={catalogue.categories}
    customerMobile=""
    onClose={() => {}}
    onSave={onSave}
    {...props}
  />
);
const add = (name: string) => press(`Add one ${name}`);
const options = () => mixOptions(catalogue.products, catalogue.categories);

test('asks before adding a sweet with sugar to a sugar-free box', async () => {
  const [bare, sweet] = ['no_sugar', 'sugar'].map((kind) => options().find((one) => one.kind === kind)!);
  await render(builder({ products: [bare!.product, sweet!.product] }));
  await add(bare!.name);
  await add(sweet!.name);
  expect(currentAlert().message).toBe(`Ye box abhi no-sugar hai. ${sweet!.name} (sugar) daalein?`);
  await press(/Add to Cart/);
  expect(onSave.mock.lastCall?.[1].map(({ option }) => option.name)).toEqual([bare!.name]);
});

test('an edited box keeps its id and number, and reports sweets that are no longer sold', async () => {
  const [first, second] = options();
  const picks = [
    { option: first!, pcs: 2 },
    { option: second!, pcs: 3 },
  ];
  const lines = mixLines('mix_7', 'Mix Sweets', picks, 4);
  const product = { ...first!.product, qualities: [first!.quality] };
  await render(builder({ products: [product], editing: { mixId: 'mix_7', lines } }));
  expect(currentAlert().message).toMatch(/^3 pc\(s\)/);
  await press(/Update 4 Boxes/);
  expect(onSave).toHaveBeenCalledWith('Mix Sweets', [expect.objectContaining({ pcs: 2 })], 'mix_7', 4);
});

test('shows that saved mixes could not be loaded, and loads them again', async () => {
  office.faults.add({ on: 'kq_list_mixes', kind: 'status', status: 500, times: 1 });
  await render(builder());
  await press(/Saved$/);
  expect(await screen.findByText('Saved mixes could not be loaded.')).toBeVisible();
  await press(/Retry/);
  await fireEvent.press(await screen.findByText('Diwali Box 500g'));
  expect(await screen.findByText('19 pcs in this box')).toBeVisible();
});

test('saves a mix only once, also after a lost answer', async () => {
  const [sweet] = options();
  const mix = {
    name: 'Rakhi Box',
    scope: 'shop' as const,
    items: [{ product_id: sweet!.product.id, quality_id: Number(sweet!.quality.id), pcs: 4 }],
  };
  office.faults.add({ on: 'kq_save_mix', kind: 'lose', times: 1 });
  expect(await saveMix(mix)).toBe(0);
  const id = await saveMix(mix);
  expect(id).toBeGreaterThan(0);
  office.faults.add({ on: 'kq_save_mix', kind: 'text', text: '{"success":true}', times: 1 });
  expect(await saveMix(mix)).toBe(id);
  expect(office.shop.mixes.filter(({ name }) => name === 'Rakhi Box')).toHaveLength(1);
});

test("saves each sold mix box under the customer's mobile number", async () => {
  const [first, second] = options();
  const lines = [
    ...mixLines('mix_1', 'Mix Sweets', [{ option: first!, pcs: 5 }], 3),
    ...mixLines('mix_2', '', [{ option: second!, pcs: 1 }], 1),
  ];
  rememberCustomerMixes(lines, '98200 1234');
  rememberCustomerMixes(lines, '+91 98200 12345');
  await waitFor(() => expect(office.requests.filter((name) => name === 'kq_save_mix')).toHaveLength(2));
  await waitFor(async () => {
    const { customer } = await fetchMixes('9820012345');
    expect(customer.map(({ name, total_pcs }) => [name, total_pcs])).toEqual(
      expect.arrayContaining([
        ['Mix Sweets', 5],
        ['Mix Sweets', 1],
      ]),
    );
  });
  expect((await fetchMixes('')).customer).toEqual([]);
});

test('asks before a changed number of boxes is given up', async () => {
  const onClose = jest.fn();
  const lines = mixLines('mix_7', 'Mix Sweets', [{ option: options()[0]!, pcs: 2 }], 1);
  await render(builder({ onClose, editing: { mixId: 'mix_7', lines } }));
  await press('One more box');
  await press('Back');
  expect(onClose).not.toHaveBeenCalled();
  answerAlert('Nahi');
  await press('One less box');
  await press('Back');
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('asks before a filled box is closed with Back', async () => {
  const onClose = jest.fn();
  await render(builder({ onClose }));
  await add(options()[0]!.name);
  await press('Back');
  expect(onClose).not.toHaveBeenCalled();
  answerAlert('Haan, chhod do');
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('a second tap on "Save" keeps the typed name of the mix', async () => {
  await render(builder());
  await add(options()[0]!.name);
  await press('Save');
  await type('Mix name', 'Rakhi Box');
  await press('Save');
  expect(screen.getByLabelText('Mix name')).toHaveDisplayValue('Rakhi Box');
});
