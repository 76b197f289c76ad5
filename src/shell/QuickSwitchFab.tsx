import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import type { PermissionMap } from '../foundation/session/permissions';
import { useFloatingButtonBottom } from '../foundation/look/floatingButtonSpace';
import { colors, elevation, SCREEN_X } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import type { Navigate, PageKey } from '../pages/pages';
import { QuickSwitchSheet } from './QuickSwitchSheet';

type Props = {
  visible: boolean;
  currentPage: PageKey;
  onNavigate: Navigate;
  permissions: PermissionMap | undefined;
  role: string | undefined;
};

/** The floating button on pages that are not tabs. It opens a list of all pages. */
export function QuickSwitchFab({ visible, ...sheet }: Props) {
  const [isOpen, setOpen] = useState(false);
  const bottom = useFloatingButtonBottom();
  if (!visible) return null;
  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Switch page"
        onPress={() => {
          haptics.medium();
          setOpen(true);
        }}
        style={({ pressed }) => [styles.button, { bottom }, pressed && styles.pressed]}
      >
        <Icon name="grid" size={21} color={colors.white} />
      </Pressable>
      <QuickSwitchSheet {...sheet} visible={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}

const styles = StyleSheet.create({
  button: {
    ...elevation.md,
    position: 'absolute',
    right: SCREEN_X,
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
    shadowColor: colors.primary,
    shadowOffset: { width: 0, height: 5 },
    shadowOpacity: 0.3,
    shadowRadius: 12,
  },
  pressed: { opacity: 0.85, transform: [{ scale: 0.96 }] },
});
