import { StyleSheet, View } from 'react-native';
import type { FeatherName } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { colors } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';

type Props = {
  /** What they move. */
  name: string;
  /** Where it stands, and among how many. */
  place: number;
  count: number;
  onMove: (by: -1 | 1) => void;
};

/** Moves a row of a list past its neighbour. */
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

/** A row that can be moved. */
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

/** The list with the row at a place past its neighbour, if it has one there. */
export function moved<Row>(rows: readonly Row[], place: number, by: -1 | 1): Row[] {
  const next = [...rows];
  const [row] = next.splice(place, 1);
  if (row !== undefined) next.splice(Math.max(0, place + by), 0, row);
  return next;
}
