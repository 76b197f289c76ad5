import { fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { press, typeKeys } from '../../../tests/fingers';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { QtyField } from './QtyField';

function Ghee({ onChange }: { onChange: (qty: number) => void }) {
  const [qty, setQty] = useState(2);
  return (
    <>
      <QtyField
        label="Ghee"
        value={qty}
        unit="Kg"
        isWeight
        onChange={(next) => {
          setQty(next);
          onChange(next);
        }}
      />
      <SoftButton text="5×" onPress={() => setQty(5 * qty)} />
    </>
  );
}

test('a value that is changed from outside is shown, even while the field has the focus', async () => {
  const onChange = jest.fn();
  await render(<Ghee onChange={onChange} />);
  const field = () => screen.getByLabelText('Ghee');
  await fireEvent(field(), 'focus', { nativeEvent: {} });
  await fireEvent.changeText(field(), '12.0');
  expect(field()).toHaveProp('value', '12.0');
  await press('5×');
  expect(field()).toHaveProp('value', '60');
  await fireEvent(field(), 'blur', { nativeEvent: {} });
  expect(field()).toHaveProp('value', '60');
  expect(onChange).toHaveBeenCalledTimes(1);
});

test('a comma is a decimal point in kilograms, and separates thousands in grams', async () => {
  const onChange = jest.fn();
  await render(<Ghee onChange={onChange} />);
  const field = () => screen.getByLabelText('Ghee').props as { value: string; 'aria-invalid'?: true };
  await typeKeys('Ghee', ',250');
  expect(onChange).toHaveBeenLastCalledWith(2.25);
  expect(field().value).toBe('2.25');

  // A text that cannot be read stays in the field, while the quantity remains what it was before typing.
  await typeKeys('Ghee', '.5');
  expect(onChange).toHaveBeenLastCalledWith(2.25);
  expect(field()).toMatchObject({ value: '2.25.5', 'aria-invalid': true });

  await press('Ghee in kg');
  expect(field().value).toBe('2250');
  await typeKeys('Ghee', ',', 3);
  expect(onChange).toHaveBeenLastCalledWith(2.25);
  await typeKeys('Ghee', '0');
  expect(onChange).toHaveBeenLastCalledWith(22.5);
});

test.each([
  [0.07, '40', 0.04],
  [0, '15', 15],
  [-0.405, '15', 15],
  [2, '40', 40],
])('with %p kg in the books, %p is taken for %p', async (value, typed, counted) => {
  const onChange = jest.fn();
  await render(<QtyField label="Kesar" value={value} unit="Kg" isWeight onChange={onChange} />);
  await fireEvent.changeText(screen.getByLabelText('Kesar'), typed);
  expect(onChange).toHaveBeenLastCalledWith(counted);
});

test('0 is shown if it was entered, and an empty field if there was nothing before', async () => {
  const box = { label: 'Ghee', value: 0, unit: 'Kg', isWeight: true, onChange: () => {} };
  const { rerender } = await render(<QtyField {...box} on />);
  expect(screen.getByLabelText('Ghee')).toHaveDisplayValue('0');
  await rerender(<QtyField {...box} />);
  expect(screen.getByLabelText('Ghee')).toHaveDisplayValue('');
});
