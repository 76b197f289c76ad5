import { fireEvent, render, screen } from '@testing-library/react-native';
import { backOutOf } from '../../../tests/backOutOf';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { FactoryRecipeBookSheet } from './FactoryRecipeBookSheet';
import { formulaOutput, formulaQty } from './formulaQty';

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const [close, make] = [jest.fn(), jest.fn()];

beforeEach(async () => {
  await keepToken(office.tokenFor(2));
  netStatus.markOnline();
  jest.clearAllMocks();
});

test('quantities of a formula', () => {
  expect([
    formulaQty(0.25, 'Kg'),
    formulaQty(0.0004 * 2, 'Kg'),
    formulaQty(2.456, 'kg'),
    formulaQty(10, 'pcs'),
    formulaQty(0.5, 'pcs'),
  ]).toEqual(['250 g', '800 mg', '2.46 kg', '10 pcs', '0.5 pcs']);
  expect([1, 2, 5, 10].map((runs) => formulaOutput({ yield_qty: 1.25, unit: 'kg' }, runs))).toEqual([
    '1.3 kg',
    '2.5 kg',
    '6.3 kg',
    '12.5 kg',
  ]);
});

test('a recipe is found by its cooking method and passed on with the chosen number of runs', async () => {
  await render(<FactoryRecipeBookSheet visible onClose={close} onSelectRecipeToMake={make} />);
  await screen.findByText('9 Mithai Formulas');
  await fireEvent.changeText(screen.getByLabelText(/^Search mithai/), 'chashni kaj');
  expect(screen.queryByRole('button', { name: 'Gulab Jamun' })).toBeNull();
  await fireEvent.press(button('View Formula: Kaju Katli'));
  await fireEvent.press(screen.getByRole('radio', { name: /^5×/ }));
  expect(screen.getByText('Scaled for 50 kg output (5× batch)')).toBeVisible();
  expect(screen.getByText('10 g')).toBeVisible();
  await fireEvent.press(button('Make This Batch (50 kg)'));
  expect(make).toHaveBeenCalledWith({ recipeId: 301, runs: 5 });
  expect(close).toHaveBeenCalledTimes(1);
  expect(screen.queryByText(/^Make This Batch/)).toBeNull();
});

test('users who may not make batches can calculate quantities, and go back to where they were', async () => {
  await render(<FactoryRecipeBookSheet visible onClose={close} />);
  await fireEvent.press(await screen.findByRole('button', { name: 'Kitna Lagega: Kaju Katli' }));
  expect(screen.getByLabelText('Make (output)')).toHaveProp('value', '10');
  await fireEvent.press(button('Done'));
  expect(screen.getByText('9 Mithai Formulas')).toBeVisible();
  expect(screen.queryByText(/^Kitna Lagega \(/)).toBeNull();

  await fireEvent.press(button('View Formula: Kaju Katli'));
  await fireEvent.press(button('Kitna Lagega (10 kg)'));
  await fireEvent.press(button('Done'));
  await backOutOf(screen.getByText('Kitna Lagega (10 kg)') as never);
  expect(screen.queryByText(/^Kitna Lagega \(/)).toBeNull();
  expect(close).not.toHaveBeenCalled();
});
