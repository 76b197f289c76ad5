import { Pressable, StyleSheet, View } from 'react-native';
import { colors, radius, type } from '../look/tokens';
import { Icon } from './Icon';
import { Text } from './Text';

type Props = { on: boolean; label: string; onChange: (on: boolean) => void };

export const CheckBox = ({ on, label, onChange }: Props) => (
  <Pressable
    accessibilityRole="checkbox"
    accessibilityLabel={label}
    aria-checked={on}
    onPress={() => onChange(!on)}
    style={styles.row}
  >
    <View style={[styles.box, on && styles.boxOn]}>
      {on && <Icon name="check" size={15} color={colors.white} />}
    </View>
    <Text style={styles.label}>{label}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44, flexShrink: 1 },
  box: {
    width: 24,
    height: 24,
    borderRadius: radius.xs,
    borderWidth: 2,
    borderColor: colors.textFaint,
    alignItems: 'center',
    justifyContent: 'center',
  },
  boxOn: { backgroundColor: colors.coGreenStrong, borderColor: colors.coGreenStrong },
  label: { flexShrink: 1, ...type.heading, color: colors.text },
});
