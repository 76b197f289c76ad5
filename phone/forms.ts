import assert from 'node:assert/strict';
import { PAGES } from '../src/pages/pages.ts';
import type { Phone } from './phone.ts';
import { nameOf, viewsInFront } from './reading.ts';
import type { View } from './android/screen.ts';

/** The id of the owner, who may use every page. */
export const OWNER = 1;

/** Where people type: a page, and what they press there to get to the fields. */
export const FORMS: [page: string, ...steps: (string | RegExp)[]][] = [
  ['POS'],
  ['POS', 'Add Kaju Katli', /^Open cart/],
  ['POS', 'Add Kaju Katli', /^Open cart/, /^Checkout,/],
  ['POS', 'Kaju Katli', '⚡ Custom Rate'],
  ['POS', 'Mix Sweets', 'Add one Milk Peda', 'Save'],
  // Further down in the cart, where the keyboard covers the row that opens the dialog.
  [
    'POS',
    ...['Add Kaju Katli', 'Add Motichoor Ladoo', 'Add Gulab Jamun', 'Add Soan Papdi'],
    ...['Mix Sweets', 'Add one Milk Peda', /^Add to Cart/, /^Open cart/, '1 box'],
  ],
  ['Orders', 'Search Orders'],
  ['Online Pay', 'Reject'],
  ['Bills'],
  ['Party'],
  ['Party', 'Customer'],
  ['WhatsApp'],
  ['WhatsApp', 'New chat'],
  ['WhatsApp', /^Sunita Sharma/],
  ['Factory', 'Batch banao'],
  ['Factory', 'Batch banao', /Kaju Katli/],
  ['Factory', 'Recipes'],
  ['Factory', 'Stock'],
  ['Factory', 'Material kam hai'],
  ['Factory', 'Stock ginti'],
  ['Purchases', 'New'],
  ['Purchases', 'New', /^Supplier: /],
  ['Purchases', 'New', 'Add Item', /^Kaju/],
  ['Products', 'Add'],
  ['Products', 'New category'],
  ['Products', 'Edit Kaju Katli'],
  ['Products', 'Daily stock tally'],
  ['Labels'],
  ['Gift Wishes'],
  ['Shipping'],
  ['Shipping', 'Pick on map'],
  ['Shipping', 'Paste link'],
  ['Scan'],
  ['Godowns', 'Print blank sack tags'],
  ['Godowns', 'Transfer stock'],
  ['Godowns', 'Shop, View Stock', 'Verify Kaju Katli · Premium'],
  ['Ads'],
  ['Ads', 'Controls'],
  ['Web Ads'],
  ['UPI QR'],
  ['Media'],
  ['Expenses', 'New'],
  ['Pay In', 'Receive'],
  ['Pay Out', 'Pay'],
  ['Cash & Bank', 'Transfer'],
  ['Salary', 'Advances', 'Request an advance'],
  ['Reviews'],
];

export const titleOf = (form: (typeof FORMS)[number]): string =>
  form.map((step) => (step instanceof RegExp ? step.source.replace(/^\^/, '') : step)).join(' > ');

/** The text fields in front. */
export const fieldsOf = ({ app }: Phone): View[] =>
  viewsInFront(app.screen).filter(
    ({ name, props }) => name === 'AndroidTextInput' && props.editable !== false,
  );

type Typed = {
  name: string;
  isThere: () => boolean;
  /** Fails if the text is gone after an event. */
  check: (event: string) => void;
};

/** Types into the form in front. */
export async function typeInForm(phone: Phone): Promise<Typed> {
  const { fields } = phone.app.screen;
  const field = fields.focused?.view ?? fieldsOf(phone)[0]!;
  const name = nameOf(field);
  const text = field.props.keyboardType ? '12' : 'kaju';
  const isThere = (): boolean => fieldsOf(phone).some(({ tag }) => tag === field.tag);
  const check = (event: string): void => {
    const shown = phone.texts().join(' · ').slice(0, 300);
    assert.ok(isThere(), `"${name}" is gone after ${event}. The phone shows: ${shown}`);
    assert.equal(fields.of(field)!.text, text, `"${name}" has another text after ${event}`);
  };
  await phone.retype(name, text);
  return { name, isThere, check };
}

/** Opens a form while the keyboard is open on the page below it. */
export async function openForm(phone: Phone, [page, ...steps]: (typeof FORMS)[number]): Promise<void> {
  const { key } = PAGES.find(({ label }) => label === page)!;
  phone.office.shop.staff.find(({ id }) => id === OWNER)!.tabs = [...new Set(['factory', key])];
  await phone.restart();
  await phone.press(new RegExp(`^${page}(,|$)`));
  const [search] = fieldsOf(phone);
  if (search && steps.length) await phone.type(nameOf(search), '');
  for (const step of steps.slice(0, -1)) await phone.press(step);
  const last = steps.at(-1);
  if (!last) return;
  const { screen } = phone.app;
  const before = [screen.modal, ...fieldsOf(phone)].map((view) => view?.tag);
  await phone.press(last);
  const isOpen = [screen.modal, ...fieldsOf(phone)].some((view) => !before.includes(view?.tag));
  assert.ok(isOpen, `What "${last}" opens is not there, or has closed at once`);
}
