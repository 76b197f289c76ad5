import { fireEvent, render, screen } from '@testing-library/react-native';
import { answerAlert, currentAlert } from '../../../tests/currentAlert';
import { press } from '../../../tests/fingers';
import { katli, pick } from '../../../tests/examples';
import { mixLines } from '../../catalogue/pricing';
import { CartMixRow } from './CartMixRow';
import { posActions } from './cartStore';

const onEdit = jest.fn();
let onRemove: jest.SpyInstance;
let onAdjustBoxes: jest.SpyInstance;
beforeEach(() => {
  onRemove = jest.spyOn(posActions, 'removeMix');
  onAdjustBoxes = jest.spyOn(posActions, 'adjustMixBoxes');
});
afterEach(() => jest.clearAllMocks());

/** Boxes of twelve pieces. */
const show = (boxes: number) =>
  render(
    <CartMixRow
      mixId="mix_1"
      lines={mixLines('mix_1', 'Diwali', [pick(katli, 12)], boxes)}
      onEdit={onEdit}
    />,
  );

test('with one box, minus asks before removing it and the bin does not', async () => {
  await show(1);
  expect(screen.getByText('12 pcs/box · 240 gm')).toBeVisible();
  await press('Remove box of Diwali');
  expect(currentAlert().message).toBe('"Diwali" cart se hataein?');
  expect(onRemove).not.toHaveBeenCalled();
  answerAlert('Remove');
  await press('Take Diwali out');
  expect(onRemove.mock.calls).toEqual([['mix_1'], ['mix_1']]);
});

test('the number of boxes can be typed, and a tap in that dialog does not open the box', async () => {
  await show(3);
  expect(screen.getByText('3 boxes · 12 pcs/box (36 pcs total) · 720 gm · ₹288/box')).toBeVisible();
  await press('One less box of Diwali');
  expect(onAdjustBoxes).toHaveBeenLastCalledWith('mix_1', -1);

  await press('3 boxes');
  await fireEvent.press(screen.getByText('Total Amount:'));
  const typeBoxes = (text: string) => fireEvent.changeText(screen.getByLabelText('Number of Boxes'), text);
  await typeBoxes('');
  expect(screen.getByRole('radio', { name: '3 boxes' })).toBeChecked();
  await press('Set 1 Box');
  expect(currentAlert().message).toBe('Please enter at least 1 box.');
  await typeBoxes(' 07');
  expect(screen.getByText('₹2,016')).toBeVisible();
  await press('Set 7 Boxes');
  expect(onAdjustBoxes).toHaveBeenLastCalledWith('mix_1', 7, true);
  expect(screen.queryByText('Multiple Boxes')).toBeNull();
  expect(onEdit).not.toHaveBeenCalled();
});
