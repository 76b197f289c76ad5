import type { FeatherName } from './Icon';
import { SoftButton } from './SoftButton';
import { colors, radius } from '../look/tokens';
import { haptics } from '../../platform/haptics';

type Props = {
  icon: FeatherName;
  label: string;
  tone?: string;
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
};

/** An outlined button for a secondary action of a form. */
export const LineButton = ({
  icon,
  label,
  tone = colors.primary,
  busy,
  disabled = false,
  onPress,
}: Props) => (
  <SoftButton
    icon={icon}
    text={busy ? 'Please wait…' : label}
    color={tone}
    background={colors.surface}
    busy={busy}
    disabled={disabled}
    style={{ borderWidth: 1, borderColor: tone, borderRadius: radius.sm, height: 44 }}
    onPress={() => {
      haptics.selection();
      onPress();
    }}
  />
);
