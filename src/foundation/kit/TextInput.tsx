import { useContext, useEffect, useImperativeHandle, useRef, useState } from 'react';
import {
  type KeyboardTypeOptions,
  TextInput as PlatformInput,
  type TextInputInstance,
  type TextInputProps,
} from 'react-native';
import { focusWithKeyboard } from '../../platform/keyboard';
import { selectAll, selectOnEntry } from '../../platform/selectAll';
import { colors } from '../look/tokens';
import {
  readAmount,
  readBarcode,
  type Reading,
  readMobile,
  readOwnMobile,
  readPercent,
  readPin,
  readRate,
  readWhole,
} from '../texts/typed';
import { ModalAround } from './openModals';
import { legibleStyle } from './Text';
import { holdUnclear } from './unclearFields';

/**
 * How a field's text is read when it is used. The field keeps what is typed, letter by letter. Once it is left it
 * shows what became of that, or is red where somebody has to be asked. A button that submits its modal asks.
 */
export type Reads = (text: string) => Reading<string | number>;

export type DigitKeyboard = 'numeric' | 'number-pad' | 'decimal-pad' | 'phone-pad';

/** Whoever gets digits to type means a number, and every number has its reader. */
export type TypedAs =
  | { keyboardType: DigitKeyboard; reads: Reads }
  | { keyboardType?: Exclude<KeyboardTypeOptions, DigitKeyboard>; reads?: Reads };

export type FieldProps = Omit<TextInputProps, 'keyboardType'> & { ref?: React.Ref<TextInputInstance> };

/** On which keys its reader's text is typed, unless a field says otherwise. */
const KEYBOARDS = new Map<Reads | undefined, DigitKeyboard>([
  [readAmount, 'decimal-pad'],
  [readRate, 'decimal-pad'],
  [readPercent, 'decimal-pad'],
  [readWhole, 'number-pad'],
  [readPin, 'number-pad'],
  [readBarcode, 'numeric'],
  [readMobile, 'phone-pad'],
  [readOwnMobile, 'phone-pad'],
]);
export const keyboardFor = (reads?: Reads): DigitKeyboard | undefined => KEYBOARDS.get(reads);

/** Within this time of a keystroke a new value is its answer, such as the same text without its letters. */
const ANSWER_MS = 500;

const UNCLEAR = { color: colors.danger };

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
  reads,
  onChangeText,
  onFocus,
  onBlur,
  style,
  ...input
}: FieldProps & TypedAs) {
  const field = useRef<TextInputInstance>(null);
  useImperativeHandle(ref, () => field.current!, []);
  const [wantsFocus] = useState(autoFocus);
  const { modal, stands } = useContext(ModalAround);

  useEffect(
    () => (wantsFocus && stands && field.current ? focusWithKeyboard(field.current) : undefined),
    [wantsFocus, stands],
  );

  const { value = '', accessibilityLabel = '', editable = true } = input;
  const typedAt = useRef(-Infinity);
  useEffect(() => {
    if (!stands || !selectTextOnFocus || performance.now() - typedAt.current < ANSWER_MS) return;
    if (field.current?.isFocused()) selectAll(field.current, value);
  }, [value, selectTextOnFocus, stands]);

  const [isIn, setIsIn] = useState(false);
  const reading = editable ? reads?.(value) : undefined;
  const ask = reading?.is === 'unclear' ? reading.ask : '';
  useEffect(
    () => (ask ? holdUnclear({ modal, label: accessibilityLabel, ask }) : undefined),
    [ask, modal, accessibilityLabel],
  );
  const isRed = !!ask && !isIn;

  return (
    <PlatformInput
      keyboardType={keyboardFor(reads)}
      {...input}
      {...(selectTextOnFocus && selectOnEntry)}
      aria-invalid={isRed || undefined}
      style={legibleStyle(isRed ? [style, UNCLEAR] : style)}
      ref={field}
      onFocus={(event) => {
        if (reads) setIsIn(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        if (reads) {
          setIsIn(false);
          const left = reads(value);
          // "9.500" is 9.5 as it stands: typed anew, what was counted a while ago would count as of this moment.
          const isAsItIs = /\.\d/.test(value) && left.is === 'read' && Number(value) === left.value;
          if (left.is === 'read' && !isAsItIs && String(left.value) !== value)
            onChangeText?.(String(left.value));
        }
        onBlur?.(event);
      }}
      onChangeText={(text) => {
        typedAt.current = performance.now();
        onChangeText?.(text);
      }}
    />
  );
}
