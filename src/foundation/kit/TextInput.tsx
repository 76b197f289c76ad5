import { useContext, useEffect, useImperativeHandle, useRef, useState } from 'react';
import {
  type KeyboardTypeOptions,
  StyleSheet,
  TextInput as PlatformInput,
  type TextInputInstance,
  type TextInputProps,
} from 'react-native';
import { focusWithKeyboard, isKeyboardOpen } from '../../platform/keyboard';
import { selectAll, selectOnFocusProps } from '../../platform/selectAll';
import { colors } from '../look/tokens';
import {
  type ParsedInput,
  readAmount,
  readBarcode,
  readChatNumber,
  readIndianMobile,
  readMobile,
  readPercent,
  readPinCode,
  readRate,
  readWholeNumber,
} from '../texts/typedInput';
import { EnclosingModalContext } from './openModals';
import { countTouches } from './strayTaps';
import { responsiveTextStyle } from './Text';
import { registerUnclearField } from './unclearFields';

/**
 * Turns the text of a field into its value. While the user types, the text stays as typed. When the field loses
 * focus, it shows the value that was read, or turns red if the text is unclear. A button that submits the form then
 * asks the user about it.
 */
export type FieldReader = (text: string) => ParsedInput<string | number>;

export type DigitKeyboard = 'numeric' | 'number-pad' | 'decimal-pad' | 'phone-pad';

/** A field with a digit keyboard contains a number, so it must have a reader. */
export type ReaderProps =
  | { keyboardType: DigitKeyboard; reads: FieldReader }
  | { keyboardType?: Exclude<KeyboardTypeOptions, DigitKeyboard>; reads?: FieldReader };

export type FieldProps = Omit<TextInputProps, 'keyboardType'> & { ref?: React.Ref<TextInputInstance> };

/** The default keyboard for each reader. */
const KEYBOARDS = new Map<FieldReader | undefined, DigitKeyboard>([
  [readAmount, 'decimal-pad'],
  [readRate, 'decimal-pad'],
  [readPercent, 'decimal-pad'],
  [readWholeNumber, 'number-pad'],
  [readPinCode, 'number-pad'],
  [readBarcode, 'numeric'],
  [readMobile, 'phone-pad'],
  [readChatNumber, 'phone-pad'],
  [readIndianMobile, 'phone-pad'],
]);
export const keyboardFor = (reads?: FieldReader): DigitKeyboard | undefined => KEYBOARDS.get(reads);

/** A value that changes this soon after a keystroke comes from the typing itself, so it is not selected. */
const REACTION_MS = 500;

const UNCLEAR_STYLE = { color: colors.danger };

const { noOwnPadding } = StyleSheet.create({
  // Otherwise Android adds a padding of its own, which in a field of fixed height cuts off large text.
  noOwnPadding: { padding: 0 },
});

/**
 * The text input of the whole app.
 *
 * `autoFocus` waits until the surrounding sheet has opened. Before that a phone would show no keyboard, and a
 * browser would return the focus to the sheet beneath.
 *
 * `selectTextOnFocus` also selects a value that arrives while the field has the focus. Phones select only at
 * the moment of focus: if a 20 arrives later and the user types 35, the field would contain 2035.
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
}: FieldProps & ReaderProps) {
  const field = useRef<TextInputInstance>(null);
  useImperativeHandle(ref, () => field.current!, []);
  const [wantsFocus] = useState(autoFocus);
  const { modal, isShown: isModalShown } = useContext(EnclosingModalContext);

  useEffect(
    () => (wantsFocus && isModalShown ? focusWithKeyboard(field.current) : undefined),
    [wantsFocus, isModalShown],
  );

  const { value = '', accessibilityLabel = '', editable = true } = input;
  const lastKeystroke = useRef(-Infinity);
  useEffect(() => {
    if (!isModalShown || !selectTextOnFocus || performance.now() - lastKeystroke.current < REACTION_MS)
      return;
    if (field.current?.isFocused()) selectAll(field.current, value);
  }, [value, selectTextOnFocus, isModalShown]);

  // A phone's field keeps the focus when the user presses a button or closes the keyboard. In a browser it would lose
  // the focus, and the next click would select its text. So a tap does that here if the user was elsewhere meanwhile.
  const touchesBefore = useRef(0);
  const selectOnReturn = (): void => {
    const wasElsewhere = countTouches() > touchesBefore.current + 1 || !isKeyboardOpen();
    touchesBefore.current = countTouches();
    if (wasElsewhere && field.current) selectAll(field.current, value);
  };

  const [isFocused, setIsFocused] = useState(false);
  const reading = editable ? reads?.(value) : undefined;
  const question = reading?.is === 'unclear' ? reading.ask : '';
  useEffect(
    () => (question ? registerUnclearField({ modal, label: accessibilityLabel, ask: question }) : undefined),
    [question, modal, accessibilityLabel],
  );
  const isMarkedUnclear = !!question && !isFocused;

  return (
    <PlatformInput
      keyboardType={keyboardFor(reads)}
      // Otherwise some keyboards cover the whole app with a field of their own, if a tablet is in landscape.
      disableFullscreenUI
      {...input}
      {...(selectTextOnFocus && selectOnFocusProps(isFocused))}
      aria-invalid={isMarkedUnclear || undefined}
      style={responsiveTextStyle([noOwnPadding, style, isMarkedUnclear && UNCLEAR_STYLE])}
      ref={field}
      // Not called in a browser.
      onPress={selectTextOnFocus ? selectOnReturn : undefined}
      onFocus={(event) => {
        touchesBefore.current = countTouches();
        setIsFocused(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setIsFocused(false);
        if (reads) {
          const finalReading = reads(value);
          // "9.500" is left as it is: changing it to 9.5 would count as new input, and an old stock count
          // would pass for one taken now.
          const isSameNumber =
            /\.\d/.test(value) && finalReading.is === 'read' && Number(value) === finalReading.value;
          if (finalReading.is === 'read' && !isSameNumber && String(finalReading.value) !== value)
            onChangeText?.(String(finalReading.value));
        }
        onBlur?.(event);
      }}
      onChangeText={(text) => {
        lastKeystroke.current = performance.now();
        touchesBefore.current = countTouches();
        onChangeText?.(text);
      }}
    />
  );
}
