import type { ComponentProps } from 'react';
import { colors } from '../look/tokens';
import { noteScreenChange } from './doubleTaps';
import { IconButton } from './IconButton';

type Props = Pick<
  ComponentProps<typeof IconButton>,
  'label' | 'size' | 'iconSize' | 'busy' | 'disabled' | 'onPress'
>;

/** Takes something away. Its label says what. The next one may move up under the finger. */
export const RemoveButton = ({ onPress, ...button }: Props) => (
  <IconButton
    {...button}
    icon="trash-2"
    color={colors.danger}
    background={colors.dangerSoft}
    onPress={() => {
      noteScreenChange();
      onPress();
    }}
  />
);
