import { StyleSheet, View } from 'react-native';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  letters: string;
  size?: number;
  color?: string;
  /** A light tint of the colour behind coloured letters, instead of white letters on the full colour. */
  soft?: boolean;
};

/** A person's initials on a disc, in place of a picture. */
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
