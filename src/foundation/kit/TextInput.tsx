import { useContext, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { TextInput as PlatformInput, type TextInputInstance, type TextInputProps } from 'react-native';
import { focusWithKeyboard } from '../../platform/keyboard';
import { ModalAround } from './openModals';

type Props = TextInputProps & { ref?: React.Ref<TextInputInstance> };

/**
 * The app's one text input. `autoFocus` waits for the sheet around it: a phone shows no keyboard for a
 * field whose window is still coming up, and a browser gives the focus back to the sheet beneath.
 */
export function TextInput({ autoFocus = false, ref, ...input }: Props) {
  const field = useRef<TextInputInstance>(null);
  useImperativeHandle(ref, () => field.current!, []);
  const [wantsFocus] = useState(autoFocus);
  const { stands } = useContext(ModalAround);

  useEffect(
    () => (wantsFocus && stands && field.current ? focusWithKeyboard(field.current) : undefined),
    [wantsFocus, stands],
  );

  return <PlatformInput {...input} ref={field} />;
}
