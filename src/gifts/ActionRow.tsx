import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Button } from '../foundation/kit/Button';
import { Icon, type IconName, type IconSet } from '../foundation/kit/Icon';
import { ROSE } from '../foundation/kit/kitColors';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';

type Props = {
  icon: IconName;
  set?: IconSet;
  label: string;
  hint?: string;
  /** Marks a destructive action, drawn in red. */
  isDanger?: boolean;
  busy?: boolean;
  onPress: () => void;
};

/** One action of a gift page, as a row with an icon, a label and a hint. */
export const ActionRow = ({ icon, set, label, hint, isDanger = false, busy, onPress }: Props) => (
  <Button
    label={label}
    accessibilityHint={hint}
    busy={busy}
    onPress={onPress}
    style={({ pressed }) => [styles.row, pressed && styles.pressed]}
  >
    <View style={styles.icon}>
      <Icon name={icon} set={set} size={18} color={isDanger ? ROSE : colors.textSecondary} />
    </View>
    <View style={styles.texts}>
      <Text style={[styles.label, isDanger && { color: ROSE }]}>{label}</Text>
      {!!hint && (
        <Text numberOfLines={1} style={styles.hint}>
          {hint}
        </Text>
      )}
    </View>
    {busy ? (
      <ActivityIndicator size="small" color={colors.textMuted} />
    ) : (
      <Icon name="chevron-right" size={18} color={colors.textFaint} />
    )}
  </Button>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 54,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: colors.borderLight,
  },
  icon: { width: 24, alignItems: 'center' },
  pressed: { backgroundColor: colors.surfaceSoft },
  texts: { flex: 1, gap: 1 },
  label: { ...type.name, color: colors.text },
  hint: { ...type.label, color: colors.textMuted },
});
