import { Pressable, StyleSheet } from 'react-native';
import { Icon, type IconName } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, radius, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';

type Props = {
  icon: IconName<'mci'>;
  title: string;
  sub: string;
  active: boolean;
  disabled: boolean;
  onPress: () => void;
};

/** One way in which a customer gets their money back. */
export const ModeTile = ({ icon, title, sub, active, disabled, onPress }: Props) => (
  <Pressable
    accessibilityRole="radio"
    accessibilityLabel={title}
    aria-checked={active}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={() => {
      haptics.selection();
      onPress();
    }}
    style={[styles.tile, active && styles.active, disabled && styles.off]}
  >
    <Icon name={icon} set="mci" size={24} color={active ? colors.primary : colors.textMuted} />
    <Text style={[styles.title, active && styles.titleOn]}>{title}</Text>
    <Text style={styles.sub}>{sub}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  tile: {
    flex: 1,
    gap: 4,
    padding: 12,
    borderRadius: radius.sm,
    borderWidth: 1.5,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  active: { borderColor: colors.primary, backgroundColor: colors.primaryPale },
  off: { opacity: 0.5 },
  title: { ...type.name, color: colors.text },
  titleOn: { color: colors.primary },
  sub: { ...type.label, color: colors.textMuted },
});
