import { fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { typeKeys } from '../../../tests/fingers';
import { readMobile, readQuantity } from '../texts/typed';
import { TextInput } from './TextInput';

function Fields() {
  const [mobile, setMobile] = useState('');
  const [weight, setWeight] = useState('');
  return (
    <>
      <TextInput accessibilityLabel="Mobile" value={mobile} onChangeText={setMobile} reads={readMobile} />
      <TextInput
        accessibilityLabel="Weight"
        value={weight}
        onChangeText={setWeight}
        reads={(text) => readQuantity(text, 'kg')}
      />
    </>
  );
}

const shown = (label: string) =>
  screen.getByLabelText(label).props as { value: string; 'aria-invalid'?: true };

test('a field keeps what is typed, and once it is left it shows what became of that', async () => {
  await render(<Fields />);
  await typeKeys('Mobile', '+91 98220 12345');
  expect(shown('Mobile').value).toBe('9822012345');
  await typeKeys('Weight', '1,500');
  expect(shown('Weight')).toMatchObject({ value: '1,500', 'aria-invalid': true });
  // Whoever mends it is not told at each key that it is wrong.
  await fireEvent(screen.getByLabelText('Weight'), 'focus', { nativeEvent: {} });
  expect(shown('Weight')['aria-invalid']).toBeUndefined();
});
