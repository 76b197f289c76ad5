import { Switch as PlatformSwitch } from 'react-native';
import { haptics } from '../../platform/haptics';
import { colors } from '../look/tokens';

/** While the switch is on, browsers take the colour of its thumb from this prop, not from `thumbColor`. */
const BROWSER_THUMB = { activeThumbColor: colors.white };

type Props = {
  label: string;
  on: boolean;
  color?: string;
  disabled?: boolean;
  onChange: (on: boolean) => void;
};

/** An on/off switch that takes effect at once. */
export const Switch = ({ label, on, color = colors.primary, disabled, onChange }: Props) => (
  <PlatformSwitch
    accessibilityLabel={label}
    value={on}
    disabled={disabled}
    onValueChange={(next) => {
      haptics.selection();
      onChange(next);
    }}
    trackColor={{ true: color, false: colors.borderField }}
    thumbColor={colors.white}
    {...BROWSER_THUMB}
  />
);
