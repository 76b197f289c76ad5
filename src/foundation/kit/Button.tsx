import { Pressable, type PressableProps } from 'react-native';

type Props = Pick<PressableProps, 'onPress' | 'onLongPress' | 'hitSlop' | 'style' | 'children'> & {
  /** What it does, where no text in it says that alone. */
  label?: string;
  /** What it does is under way. */
  busy?: boolean;
  disabled?: boolean;
};

/** What all buttons have in common, whatever they look like: no second press while the first one works. */
export const Button = ({ label, busy = false, disabled = false, ...rest }: Props) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    aria-busy={busy}
    aria-disabled={busy || disabled}
    disabled={busy || disabled}
    {...rest}
  />
);
