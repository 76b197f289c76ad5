import { useContext } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { CountBadge } from '../foundation/kit/CountBadge';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { Logo } from '../foundation/kit/Logo';
import { colors, SCREEN_X, spacing } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { canAccess, OwnRightsContext } from './access';
import type { Navigate } from './pages';
import { UpdateBadge } from '../updates/UpdateBadge';
import { UserAvatarBtn } from './UserAvatarBtn';
import { ROSE } from '../foundation/kit/kitColors';

type Props = { onNavigate?: Navigate; pendingOrdersCount?: number };

/** The top bar of the tab pages. */
export function Header({ onNavigate, pendingOrdersCount = 0 }: Props) {
  const { top } = useInsets();
  const mayOpenQr = canAccess('payment_qr', useContext(OwnRightsContext));
  return (
    <View style={[styles.bar, { height: 48 + top, paddingTop: top }]}>
      <Logo size={28} />
      <View style={styles.tools}>
        {pendingOrdersCount > 0 && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`${pendingOrdersCount} pending orders`}
            hitSlop={5}
            onPress={() => onNavigate?.('orders')}
            style={({ pressed }) => [styles.bell, pressed && styles.pressed]}
          >
            <Icon name="bell" size={15} color={colors.white} />
            <CountBadge count={pendingOrdersCount > 99 ? '99+' : pendingOrdersCount} />
          </Pressable>
        )}
        <UpdateBadge />
        {mayOpenQr && (
          <IconButton
            icon="grid"
            label="Open UPI QR"
            size={32}
            iconSize={15}
            onPress={() => onNavigate?.('payment_qr')}
          />
        )}
        <UserAvatarBtn size={32} onNavigate={onNavigate} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.md,
    paddingHorizontal: SCREEN_X,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  tools: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  bell: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: ROSE,
  },
  pressed: { opacity: 0.75 },
});
