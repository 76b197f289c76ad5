import { useContext, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { TextInput as PlatformInput, type TextInputInstance, type TextInputProps } from 'react-native';
import { focusWithKeyboard } from '../../platform/keyboard';
import { selectAll, selectOnEntry } from '../../platform/selectAll';
import { latinDigits } from '../texts/numbers';
import { ModalAround } from './openModals';
import { legibleStyle } from './Text';

type Props = TextInputProps & { ref?: React.Ref<TextInputInstance> };

/** Within this time of a keystroke a new value is its answer, such as the same text without its letters. */
const ANSWER_MS = 500;

const DIGIT_KEYBOARDS = ['numeric', 'number-pad', 'decimal-pad', 'phone-pad'];

/**
 * The app's one text input. `autoFocus` waits for the sheet around it: a phone shows no keyboard for a
 * field whose window is still coming up, and a browser gives the focus back to the sheet beneath.
 *
 * `selectTextOnFocus` also holds for a value that the field gets while somebody is in it: a phone looks
 * only once, and a 20 that comes a moment later would make 2035 of the 35 that is typed.
 */
export function TextInput({
  autoFocus = false,
  selectTextOnFocus = false,
  ref,
  onChangeText,
  style,
  ...input
}: Props) {
  const field = useRef<TextInputInstance>(null);
  useImperativeHandle(ref, () => field.current!, []);
  const [wantsFocus] = useState(autoFocus);
  const { stands } = useContext(ModalAround);

  useEffect(
    () => (wantsFocus && stands && field.current ? focusWithKeyboard(field.current) : undefined),
    [wantsFocus, stands],
  );

  const { value = '' } = input;
  const typedAt = useRef(-Infinity);
  useEffect(() => {
    if (!stands || !selectTextOnFocus || performance.now() - typedAt.current < ANSWER_MS) return;
    if (field.current?.isFocused()) selectAll(field.current, value);
  }, [value, selectTextOnFocus, stands]);

  return (
    <PlatformInput
      {...input}
      {...(selectTextOnFocus && selectOnEntry)}
      style={legibleStyle(style)}
      ref={field}
      onChangeText={(text) => {
        typedAt.current = performance.now();
        onChangeText?.(DIGIT_KEYBOARDS.includes(input.keyboardType ?? '') ? latinDigits(text) : text);
      }}
    />
  );
}
