import type { ComponentProps } from 'react';
import { colors } from '../look/tokens';
import { IconButton } from './IconButton';

type Props = Pick<
  ComponentProps<typeof IconButton>,
  'label' | 'size' | 'iconSize' | 'busy' | 'disabled' | 'onPress'
>;

/** Takes something away. Its label says what. */
export const RemoveButton = (button: Props) => (
  <IconButton {...button} icon="trash-2" color={colors.danger} background={colors.dangerSoft} />
);
