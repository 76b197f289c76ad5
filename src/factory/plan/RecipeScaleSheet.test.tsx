import { fireEvent, render, screen } from '@testing-library/react-native';
import { item, line, recipeOf } from '../../../tests/recipes';
import type { MakeRecipe } from '../recipeBook/makeCatalog';
import { newEntry, type PlanEntry } from './planScaling';
import { RecipeScaleSheet } from './RecipeScaleSheet';

const [SUGAR, KESAR] = [1, 2];
const GOODS = [item(1001, 'Kaju Katli'), item(SUGAR, 'Item 1'), item(7, 'Desi Ghee'), item(8, 'Gud')];
const STOCK = { 8: { kitchen: 5, godown: 0, shop: 0 }, 1001: { kitchen: 0, godown: 1, shop: 2 } };

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const figures = ({ scale, output, lines }: PlanEntry) => [scale, output, ...lines.map(({ qty }) => qty)];

/** Opens the sheet and returns the mock function that receives the saved entry. */
async function open(recipe: MakeRecipe, existing?: PlanEntry, runs?: number): Promise<jest.Mock> {
  const save = jest.fn();
  await render(
    <RecipeScaleSheet
      recipe={recipe}
      existing={existing}
      runs={runs}
      lane="factory"
      qualities={GOODS}
      stock={STOCK}
      onSave={save}
      onRemove={jest.fn()}
      onClose={jest.fn()}
    />,
  );
  return save;
}

async function type(label: string, ...texts: string[]): Promise<void> {
  const field = screen.getByLabelText(label, { exact: true });
  await fireEvent(field, 'focus');
  for (const text of texts) await fireEvent.changeText(field, text);
  await fireEvent(field, 'blur');
}

const digitByDigit = (text: string): string[] => [...text].map((_, nth) => text.slice(0, nth + 1));

test.each<[string, MakeRecipe, field: string, text: string]>([
  ['pieces for a wedding', recipeOf(700, line(SUGAR, 20)), 'Make (output)', '1500'],
  ['less than one run', recipeOf(1200, line(SUGAR, 20)), 'Make (output)', '1000'],
  ['an ingredient in grams', recipeOf(30, line(SUGAR, 0.9), line(KESAR, 0.0005)), 'Item 1', '12345'],
])('typing digit by digit has the same result as pasting: %s', async (_name, recipe, field, text) => {
  const ended = [];
  for (const texts of [[text], digitByDigit(text), [...digitByDigit(text), '', text]]) {
    const save = await open(recipe);
    await type(field, ...texts);
    await fireEvent.press(button('Add to batch'));
    ended.push(figures(save.mock.lastCall[0]));
    await screen.unmount();
  }
  expect(ended[1]).toEqual(ended[0]);
  expect(ended[2]).toEqual(ended[0]);
});

test('a typed quantity is kept when the next field is edited', async () => {
  const save = await open(recipeOf(5, line(SUGAR, 2), line(KESAR, 0.02)));
  await type('Make (output)', '1', '10');
  expect(screen.getByLabelText('Runs')).toHaveProp('value', '2');
  // Ingredients below 1 kg are shown in grams.
  await type('Item 2', '6', '60');
  expect(screen.getByLabelText('Make (output)')).toHaveProp('value', '15');
  await fireEvent.press(button('Item 2 in g'));
  expect(screen.getByLabelText('Item 2')).toHaveProp('value', '0.06');
  await type('Runs', '1,5');
  await type('Runs', '.', '');
  expect(screen.getByLabelText('Runs')).toHaveProp('value', '1.5');
  await fireEvent.press(button('Add to batch'));
  expect(figures(save.mock.lastCall[0])).toEqual([1.5, 7.5, 3, 0.03]);
});

test('a custom batch: lines are changed, added and removed one by one, and old stock is mixed in', async () => {
  const recipe = recipeOf(5, line(SUGAR, 2), line(KESAR, 0.02));
  const save = await open(recipe, { ...newEntry(recipe), is_custom: true }, 2);
  expect(screen.queryByLabelText('Runs')).toBeNull();
  await type('Item 1', '3');
  await fireEvent.press(button('Remove Item 2'));
  await fireEvent.press(button('Add ingredient'));
  const offered = (name: string) => screen.queryByRole('button', { name: new RegExp(`^${name}.*Factory`) });
  expect(offered('Item 1')).toBeNull();
  await fireEvent.changeText(screen.getByLabelText('Search item…'), 'ghee DESI');
  expect(offered('Gud')).toBeNull();
  await fireEvent.press(button(/^Desi Ghee/));
  await type('Desi Ghee', '0,5');

  for (const _ of [1, 2]) {
    await fireEvent.press(button('Add old Kaju Katli to mix'));
    // The items with the most stock come after the recipe's own product.
    const [first] = screen.getAllByRole('button', { name: /, Factory / });
    expect(first).toHaveTextContent(/Kaju Katli/);
    await fireEvent.press(first!);
  }
  const [first] = screen.getAllByLabelText('Old Kaju Katli');
  await fireEvent.changeText(first!, '1.5');
  await fireEvent.press(screen.getAllByRole('button', { name: 'Remove Old Kaju Katli' })[1]!);
  screen.getByText('Have 3 kg');
  await fireEvent.press(button('Update batch'));
  const [entry] = save.mock.lastCall as [PlanEntry];
  expect(figures(entry)).toEqual([2, 11.5, 3, 0.5]);
  expect(entry.rework.map(({ qty }) => qty)).toEqual([1.5]);
});
