import type { ComponentProps } from 'react';
import { colors } from '../look/tokens';
import { meant } from './doubleTaps';
import { IconButton } from './IconButton';

type Props = Pick<
  ComponentProps<typeof IconButton>,
  'label' | 'size' | 'iconSize' | 'busy' | 'disabled' | 'onPress'
>;

/** Takes something away. Its label says what. */
export const RemoveButton = ({ onPress, ...button }: Props) => (
  <IconButton
    {...button}
    onPress={meant(onPress)}
    icon="trash-2"
    color={colors.danger}
    background={colors.dangerSoft}
  />
);
