import { render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { press, typeKeys } from '../../../tests/fingers';
import { QtyField } from './QtyField';

function Ghee({ onChange }: { onChange: (qty: number) => void }) {
  const [qty, setQty] = useState(2);
  return (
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
  );
}

test('a weight is typed in kilograms with a comma for the point, and in grams with one between thousands', async () => {
  const onChange = jest.fn();
  await render(<Ghee onChange={onChange} />);
  const field = () => screen.getByLabelText('Ghee').props as { value: string; 'aria-invalid'?: true };
  await typeKeys('Ghee', ',250');
  expect(onChange).toHaveBeenLastCalledWith(2.25);
  expect(field().value).toBe('2.25');

  // What nobody can read stays, and counts for what was there before.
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

test('nothing left is an entry where there was something, and an empty box where there was not', async () => {
  const box = { label: 'Ghee', value: 0, unit: 'Kg', isWeight: true, onChange: () => {} };
  const { rerender } = await render(<QtyField {...box} on />);
  expect(screen.getByLabelText('Ghee')).toHaveDisplayValue('0');
  await rerender(<QtyField {...box} />);
  expect(screen.getByLabelText('Ghee')).toHaveDisplayValue('');
});
