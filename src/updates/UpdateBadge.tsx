import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import { getOtaInfo } from './updates';
import { useUpdateCheck } from './useUpdateCheck';

/** Shows which version and update are running; a tap looks for a newer one. */
export function UpdateBadge() {
  const { checking, check } = useUpdateCheck();
  const { otaId, fullLabel } = getOtaInfo();

  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Check for updates"
      aria-busy={checking}
      disabled={checking}
      hitSlop={{ top: 8, bottom: 8 }}
      onPress={check}
      style={({ pressed }) => [styles.pill, pressed && styles.pressed]}
    >
      <View style={[styles.dot, { backgroundColor: otaId ? colors.coGreen : colors.primary }]} />
      <Text numberOfLines={1} style={styles.label}>
        {fullLabel}
      </Text>
      <View style={styles.mark}>
        {checking ? (
          <ActivityIndicator size={11} color={colors.textMuted} />
        ) : (
          <Icon name="refresh-cw" size={11} color={colors.textMuted} />
        )}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    flexShrink: 1,
    gap: 6,
    height: 28,
    paddingHorizontal: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSoft,
  },
  pressed: { opacity: 0.7 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  label: { flexShrink: 1, ...type.qty, color: colors.textSecondary },
  mark: { width: 12, alignItems: 'center' },
});
