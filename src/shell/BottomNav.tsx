import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PermissionMap } from '../foundation/session/permissions';
import { colors } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import { haptics } from '../platform/haptics';
import { AnimatedTabButton, readyTabs } from './AnimatedTabButton';
import type { Navigate, PageKey } from './pages';
import { getVisibleTabs, type Nav } from './tabs';

type Props = {
  active: PageKey;
  onChange: Navigate;
  pendingOrdersCount?: number;
  permissions: PermissionMap | undefined;
  role: string | undefined;
  nav: Nav;
};

/** The first page comes first. */
const READY_AFTER_MS = 500;

/** The bar at the foot of the app with the person's own tabs. */
export function BottomNav({ active, onChange, pendingOrdersCount = 0, permissions, role, nav }: Props) {
  const insets = useInsets();
  useEffect(() => {
    const timer = setTimeout(readyTabs, READY_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View
      accessibilityRole="tablist"
      accessibilityLabel="Pages"
      style={[styles.bar, { paddingBottom: Math.max(insets.bottom, 10) }]}
    >
      {getVisibleTabs(permissions, role, nav).map((tab) => (
        <AnimatedTabButton
          key={tab.key}
          tab={tab}
          active={tab.key === active}
          badgeCount={tab.key === 'orders' ? pendingOrdersCount : 0}
          onPress={() => {
            haptics.light();
            onChange(tab.key);
          }}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    paddingTop: 6,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
});
