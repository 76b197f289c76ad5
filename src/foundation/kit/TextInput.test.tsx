import { fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { currentAlert } from '../../../tests/currentAlert';
import { press, type, typeKeys } from '../../../tests/fingers';
import { readMobile } from '../texts/typedInput';
import { quantityReader } from './QuantityBox';
import { CLOSES_WITHOUT_ASKING } from '../forms/useForm';
import { FormSheet } from './FormSheet';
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
        reads={quantityReader('Kg')}
      />
    </>
  );
}

const shown = (label: string) =>
  screen.getByLabelText(label).props as { value: string; 'aria-invalid'?: true };

test('a field keeps the text as typed, and shows the value that was read once it loses focus', async () => {
  await render(<Fields />);
  await typeKeys('Mobile', '+91 98220 12345');
  expect(shown('Mobile').value).toBe('9822012345');
  await typeKeys('Weight', '1,500');
  expect(shown('Weight')).toMatchObject({ value: '1,500', 'aria-invalid': true });
  // While the user corrects the text, the field is not marked as invalid.
  await fireEvent(screen.getByLabelText('Weight'), 'focus', { nativeEvent: {} });
  expect(shown('Weight')['aria-invalid']).toBeUndefined();
});

test('a form with an unclear field asks about it instead of being submitted', async () => {
  const submit = jest.fn();
  await render(
    <FormSheet
      form={CLOSES_WITHOUT_ASKING}
      title="Goods"
      submitLabel="Save"
      onClose={() => {}}
      onSubmit={submit}
    >
      <Fields />
    </FormSheet>,
  );
  await typeKeys('Weight', '1,500');
  await press('Save');
  expect(currentAlert()).toMatchObject({ title: 'Weight', message: '1,500: is that 1.5 or 1500 kg?' });
  expect(submit).not.toHaveBeenCalled();
  await typeKeys('Weight', '.', 3);
  await press('Save');
  expect(submit).not.toHaveBeenCalled();
  await type('Weight', '1.5');
  await press('Save');
  expect(submit).toHaveBeenCalledTimes(1);
});
