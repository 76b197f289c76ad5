import type { ComponentProps } from 'react';
import { PANEL_BORDER, SLATE_800 } from '../../foundation/look/formStyles';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { colors } from '../../foundation/look/tokens';

const KINDS = {
  primary: colors.primary,
  success: colors.success,
  danger: colors.danger,
  dark: SLATE_800,
  ghost: colors.surface,
};

type Props = Omit<ComponentProps<typeof SoftButton>, 'color' | 'background'> & { kind?: keyof typeof KINDS };

/** A button of the ads pages. While it is busy its text stays beside the spinner. */
export const AdButton = ({ kind = 'primary', style, ...button }: Props) => (
  <SoftButton
    {...button}
    color={kind === 'ghost' ? SLATE_800 : colors.white}
    background={KINDS[kind]}
    style={[kind === 'ghost' && { borderWidth: 1, borderColor: PANEL_BORDER }, style]}
  />
);
