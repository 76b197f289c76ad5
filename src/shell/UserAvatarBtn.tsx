import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { getUser } from '../foundation/session/session';
import { colors, fonts } from '../foundation/tokens';
import { haptics } from '../platform/haptics';
import type { Navigate } from './pages';

/** The signed-in person's initial, which opens My Account. */
export function UserAvatarBtn({ onNavigate, size = 32 }: { onNavigate?: Navigate; size?: number }) {
  const [name, setName] = useState('');

  useEffect(() => {
    getUser().then(
      (user) => setName(user?.username ?? ''),
      () => {},
    );
  }, []);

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
      <Text style={[styles.letter, { fontSize: size * 0.44 }]}>{(name[0] ?? 'S').toUpperCase()}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  circle: { alignItems: 'center', justifyContent: 'center', backgroundColor: colors.primary },
  pressed: { opacity: 0.75 },
  letter: { fontFamily: fonts.bodyBold, color: '#FFFFFF' },
});
