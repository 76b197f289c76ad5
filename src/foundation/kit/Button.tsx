import { useContext } from 'react';
import { type GestureResponderEvent, Pressable, type PressableProps } from 'react-native';
import { ModalAround } from './openModals';
import { askAboutFields } from './unclearFields';

type Props = Pick<PressableProps, 'onPress' | 'onLongPress' | 'hitSlop' | 'style' | 'children'> & {
  /** What it does, where no text in it says that alone. */
  label?: string;
  /** What it does is under way. */
  busy?: boolean;
  disabled?: boolean;
  /** It takes what was typed in its modal, and first asks about a field there that nobody can read. */
  submits?: boolean;
};

/** What all buttons have in common, whatever they look like: no second press while the first one works. */
export function Button({ label, busy = false, disabled = false, submits = false, onPress, ...rest }: Props) {
  const { modal } = useContext(ModalAround);
  const submit = (event: GestureResponderEvent): void => {
    if (!askAboutFields(modal)) onPress?.(event);
  };
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={busy}
      aria-disabled={busy || disabled}
      disabled={busy || disabled}
      onPress={submits ? submit : onPress}
      {...rest}
    />
  );
}
