import { StyleSheet, View } from 'react-native';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  letters: string;
  size?: number;
  color?: string;
  /** On a tint of its colour instead of the full one. */
  soft?: boolean;
};

/** The letters of a name on a disc, where somebody's picture would stand. */
export const Monogram = ({ letters, size = 44, color = colors.primary, soft = false }: Props) => (
  <View
    aria-hidden
    style={[
      styles.disc,
      { width: size, height: size, borderRadius: size / 2, backgroundColor: soft ? `${color}1A` : color },
    ]}
  >
    <Text style={[styles.letters, { fontSize: size * 0.4, color: soft ? color : colors.white }]}>
      {letters}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center' },
  letters: type.strong,
});
