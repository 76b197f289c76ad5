import { StyleSheet, View } from 'react-native';
import type { FeatherName } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { colors } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';

type Props = {
  /** The row's name, for screen readers. */
  name: string;
  /** The row's index, and the length of the list. */
  place: number;
  count: number;
  onMove: (by: -1 | 1) => void;
};

/** Two buttons that move a row of a list up or down by one place. */
export function MoveButtons({ name, place, count, onMove }: Props) {
  const button = (icon: FeatherName, label: string, by: -1 | 1, isEnd: boolean) => (
    <IconButton
      icon={icon}
      label={label}
      size={32}
      disabled={isEnd}
      onPress={() => {
        haptics.selection();
        onMove(by);
      }}
    />
  );
  return (
    <View style={{ gap: 6 }}>
      {button('chevron-up', `Move ${name} up`, -1, place === 0)}
      {button('chevron-down', `Move ${name} down`, 1, place === count - 1)}
    </View>
  );
}

/** Style for a row that has these buttons. */
export const { movable } = StyleSheet.create({
  movable: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderTopColor: colors.borderLight,
  },
});

/** The list with the row at `place` moved up (-1) or down (1). */
export function withRowMoved<Row>(rows: readonly Row[], place: number, by: -1 | 1): Row[] {
  const next = [...rows];
  const [row] = next.splice(place, 1);
  if (row !== undefined) next.splice(Math.max(0, place + by), 0, row);
  return next;
}
