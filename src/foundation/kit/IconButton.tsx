import { ActivityIndicator } from 'react-native';
import { colors } from '../look/tokens';
import { Button } from './Button';
import { Icon, type IconName, type IconSet } from './Icon';

type Props<Of extends IconSet> = {
  icon: IconName<Of>;
  set?: Of;
  /** What the button does, for screen readers and tests. */
  label: string;
  onPress: () => void;
  size?: number;
  iconSize?: number;
  color?: string;
  background?: string;
  disabled?: boolean;
  busy?: boolean;
};

/** A round button that shows only an icon: back arrows, closing crosses, tools. */
export function IconButton<Of extends IconSet = 'feather'>({
  icon,
  set,
  label,
  onPress,
  size = 38,
  iconSize = 18,
  color = colors.textSecondary,
  background = colors.surfaceMuted,
  disabled = false,
  busy,
}: Props<Of>) {
  return (
    <Button
      label={label}
      busy={busy}
      disabled={disabled}
      hitSlop={6}
      onPress={onPress}
      style={({ pressed }) => ({
        width: size,
        height: size,
        borderRadius: size / 2,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: background,
        opacity: disabled ? 0.5 : pressed ? 0.7 : 1,
      })}
    >
      {busy ? (
        <ActivityIndicator size="small" color={color} />
      ) : (
        <Icon name={icon} set={set} size={iconSize} color={color} />
      )}
    </Button>
  );
}
