import { StyleSheet, View } from 'react-native';
import { colors } from '../look/tokens';
import { Icon, type IconName, type IconSet } from './Icon';

type Props<Of extends IconSet> = { icon: IconName<Of>; set?: Of; size?: number; color?: string };

/** An icon on a disc in a light tint of its colour. */
export const IconDisc = <Of extends IconSet = 'feather'>({
  icon,
  set,
  size = 40,
  color = colors.primary,
}: Props<Of>) => (
  <View
    style={[
      styles.disc,
      { width: size, height: size, borderRadius: size / 2, backgroundColor: `${color}1A` },
    ]}
  >
    <Icon name={icon} set={set} size={Math.round(size * 0.46)} color={color} />
  </View>
);

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center' },
});
