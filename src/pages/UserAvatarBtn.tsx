import { Pressable } from 'react-native';
import { Monogram } from '../foundation/kit/Monogram';
import { useUser } from '../foundation/session/useUser';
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
      style={({ pressed }) => pressed && { opacity: 0.75 }}
    >
      <Monogram letters={initial.toUpperCase()} size={size} />
    </Pressable>
  );
}
