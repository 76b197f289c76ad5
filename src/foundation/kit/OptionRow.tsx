import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { colors, radius, type } from '../look/tokens';
import { ignoreStrayTaps } from './strayTaps';
import { type FeatherName, Icon } from './Icon';
import { Text } from './Text';

type Props = {
  label: string;
  hint?: string;
  on: boolean;
  /** For a row that is no choice, such as one that adds a new entry. */
  icon?: FeatherName;
  /** Whether the row's action is running. */
  busy?: boolean;
  onPress: () => void;
};

/** One of the choices in a sheet. Ignores the second tap of the double tap that opened the sheet. */
export const OptionRow = ({ label, hint, on, icon, busy, onPress }: Props) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    accessibilityHint={hint}
    aria-selected={on}
    aria-busy={busy}
    disabled={busy}
    onPress={ignoreStrayTaps(onPress)}
    style={({ pressed }) => [
      styles.option,
      pressed && { backgroundColor: colors.surfaceSoft },
      on && { backgroundColor: colors.primarySoft },
    ]}
  >
    {icon && <Icon name={icon} size={18} color={colors.primary} />}
    <View style={styles.texts}>
      <Text style={[styles.label, on && styles.labelOn, !!icon && { color: colors.primary }]}>{label}</Text>
      {!!hint && <Text style={styles.hint}>{hint}</Text>}
    </View>
    {busy && <ActivityIndicator size="small" color={colors.primary} />}
    {on && <Icon name="check" size={18} color={colors.primaryStrong} />}
  </Pressable>
);

const styles = StyleSheet.create({
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: radius.field,
  },
  texts: { flex: 1, gap: 1 },
  label: { ...type.text, color: colors.text },
  labelOn: { ...type.strong, color: colors.primaryStrong },
  hint: { ...type.label, color: colors.textMuted },
});
