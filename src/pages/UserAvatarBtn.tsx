import { Pressable, StyleSheet } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { useUser } from '../foundation/session/useUser';
import { colors, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import type { Navigate } from './pages';

/** The signed-in person's initial, which opens My Account. */
export function UserAvatarBtn({ onNavigate, size = 32 }: { onNavigate?: Navigate; size?: number }) {
  const initial = useUser()?.username?.[0] ?? 'S';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Open My Account"
      hitSlop={10}
      onPress={() => {
        haptics.light();
        onNavigate?.('account');
      }}
      style={({ pressed }) => [
        styles.circle,
        { width: size, height: size, borderRadius: size / 2 },
        pressed && styles.pressed,
      ]}
    >
      <Text style={[styles.letter, { fontSize: size * 0.44 }]}>{initial.toUpperCase()}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  circle: { alignItems: 'center', justifyContent: 'center', backgroundColor: colors.primary },
  pressed: { opacity: 0.75 },
  letter: { ...type.strong, color: colors.white },
});
