import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { responsiveImageSize } from '../../foundation/look/tablet';
import { type } from '../../foundation/look/tokens';
import { inkOn } from './fleetLook';

type Props = { name: string; color: string; isFaint?: boolean; size?: number };

/** The first two letters of a name. Hindi letters keep their vowel signs. */
const firstLetters = (name: string): string =>
  (name.trim().match(/\P{M}\p{M}*/gu) ?? []).slice(0, 2).join('').toUpperCase() || '??';

/** A coloured disc with the first letters of a name, in place of a photo. */
export function Initials({ name, color, isFaint = false, size = 38 }: Props) {
  const width = responsiveImageSize(size);
  const disc = { width, height: width, borderRadius: width / 2, backgroundColor: color };
  return (
    <View aria-hidden style={[styles.disc, disc, isFaint && { opacity: 0.45 }]}>
      <Text style={[styles.text, { fontSize: size * 0.37, color: inkOn(color) }]}>{firstLetters(name)}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center' },
  text: type.strong,
});
