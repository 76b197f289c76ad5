import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { press } from '../../tests/fingers';
import { keepToken } from '../foundation/session/token';
import { CategoryEditModal } from './CategoryEditModal';
import type { ProductCategory } from './productRecords';

const onClose = jest.fn();
const onSaved = jest.fn();

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  jest.clearAllMocks();
});

const open = (category?: Partial<ProductCategory> & { name: string }) =>
  render(<CategoryEditModal visible category={category} onClose={onClose} onSaved={onSaved} />);

const type = (text: string) => fireEvent.changeText(screen.getByLabelText('Category name'), text);

test('creates a category under its trimmed name, and only once when submitted twice', async () => {
  await open({ id: 0, name: 'Dry Fruits' });
  expect(screen.getByText('New Category')).toBeVisible();
  expect(screen.getByDisplayValue('Dry Fruits')).toBeVisible();
  await type('   ');
  await press('Create');
  expect(screen.getByText('Give the category a name.')).toBeVisible();
  await type('  Gift Hampers ');
  const field = screen.getByLabelText('Category name');
  await act(async () => {
    field.props.onSubmitEditing();
    field.props.onSubmitEditing();
  });
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
  const created = office.shop.categories.at(-1)!;
  expect(created.name).toBe('Gift Hampers');
  expect(onSaved.mock.calls).toEqual([[created.id, 'Gift Hampers']]);
  expect(office.requests.filter((path) => path.endsWith('/categories/save'))).toHaveLength(1);
});

test('a rename keeps the picture, the parent and the status of the category', async () => {
  const kept = { parent_id: 2, image: 'uploads/kaju.png', status: 0 };
  office.shop.categories = [...office.shop.categories, { id: 90, name: 'Kaju', ...kept }];
  const { image: image_path, ...others } = kept;
  await open({ id: 90, name: 'Kaju', ...others, image_path });
  await type('Kaju Sweets');
  await press('Save');
  await waitFor(() => expect(onSaved).toHaveBeenCalledWith(90, 'Kaju Sweets'));
  expect(office.shop.categories.at(-1)).toEqual({ id: 90, name: 'Kaju Sweets', ...kept });
});

test('a refusal keeps the typed name and says why', async () => {
  await open();
  await type('Sweets');
  await press('Create');
  expect(await screen.findByText('There is a category "Sweets" already.')).toBeVisible();
  expect(screen.getByDisplayValue('Sweets')).toBeVisible();
  expect(onSaved).not.toHaveBeenCalled();
});

test('an answer after the dialog was closed calls onSaved, but not onClose', async () => {
  const answer = office.faults.hold('/api/v1/products/categories/save');
  const { rerender } = await open();
  await type('Hampers');
  await press('Create');
  await rerender(<CategoryEditModal visible={false} onClose={onClose} onSaved={onSaved} />);
  answer();
  await waitFor(() => expect(onSaved).toHaveBeenCalled());
  expect(onClose).not.toHaveBeenCalled();
});
