import { fireEvent, render, screen } from '@testing-library/react-native';
import type { VerifyIssue } from '../productWrites';
import { ProductVerifyModal } from './ProductVerifyModal';

const calls = {
  onApplyFix: jest.fn(),
  onFixAllAndSave: jest.fn(),
  onSaveAnyway: jest.fn(),
  onClose: jest.fn(),
};

const block: VerifyIssue = { field: 'name', severity: 'block', message: 'There is one already.' };
const fix: VerifyIssue = { field: 'name', severity: 'fix', message: 'Spelling.', fix: 'Kaju Katli' };
const other: VerifyIssue = { ...fix, field: 'qualities.0', message: 'Capital.', fix: 'Gold' };
const warn: VerifyIssue = { field: 'image', severity: 'warn', message: 'No photo.' };

const open = (issues: VerifyIssue[], checkedWithAi = true) =>
  render(
    <ProductVerifyModal visible result={{ ok: true, issues, checkedWithAi }} productName="" {...calls} />,
  );

test.each([
  ['remarks alone', [warn], 'Please Check These', 'Save Anyway'],
  ['one correction', [warn, fix], 'Found Some Fixes', 'Fix & Save'],
  ['several', [fix, other, { ...fix, fix: '' }], 'Found Some Fixes', 'Fix All 2 & Save'],
  ['what blocks the save', [fix, block], 'Cannot Save Yet', null],
])('%s', async (_, issues, title, save) => {
  await open(issues);
  expect(screen.getByRole('header', { name: title })).toBeVisible();
  expect(screen.getByText('New product')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Go Back & Edit' })).toBeVisible();
  const saves = screen.queryAllByRole('button', { name: /Save/ });
  expect(saves).toHaveLength(save ? 1 : 0);
  if (save) expect(screen.getByRole('button', { name: save })).toBeVisible();
});

test('lists the most serious problem first and reports the chosen correction', async () => {
  await open([warn, block, { ...warn, fix: 'A photo' }, fix], false);
  expect(
    screen.getAllByText(/^(Must Fix|Suggested Fix|Please Check)$/).map((one) => one.children[0]),
  ).toEqual(['Must Fix', 'Suggested Fix', 'Please Check', 'Please Check']);
  await fireEvent.press(screen.getByRole('button', { name: 'Use “Kaju Katli”' }));
  expect(calls.onApplyFix).toHaveBeenCalledWith(fix);
  expect(screen.getByText(/The AI check was skipped this time/)).toBeVisible();
});
