import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { responsiveFontSize } from '../foundation/look/tablet';
import { colors, type } from '../foundation/look/tokens';

type Props = {
  color: string;
  /** A number, or an icon. */
  children: ReactNode;
};

export const RouteDisc = ({ color, children }: Props) => (
  <View aria-hidden style={[styles.disc, { backgroundColor: color }]}>
    {typeof children === 'object' ? children : <Text style={styles.number}>{children}</Text>}
  </View>
);

/** The disc at the left of a stop's row. `goesOn` adds the line down to the next stop. */
export const RouteMark = ({ goesOn = false, ...disc }: Props & { goesOn?: boolean }) => (
  <View aria-hidden style={styles.column}>
    <RouteDisc {...disc} />
    {goesOn && <View style={styles.way} />}
  </View>
);

const SIZE = responsiveFontSize(26);

const styles = StyleSheet.create({
  column: { width: SIZE, paddingTop: 11 },
  disc: { width: SIZE, height: SIZE, borderRadius: SIZE / 2, alignItems: 'center', justifyContent: 'center' },
  number: { ...type.count, color: colors.white },
  way: {
    position: 'absolute',
    top: 11 + SIZE,
    // Reaches over the edge of the row, to the next disc.
    bottom: -12,
    left: SIZE / 2 - 1,
    width: 2,
    backgroundColor: colors.border,
  },
});
