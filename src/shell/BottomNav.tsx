import { startTransition, useOptimistic } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PermissionMap } from '../foundation/session/permissions';
import { colors } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { haptics } from '../platform/haptics';
import { AnimatedTabButton } from './AnimatedTabButton';
import type { Navigate, PageKey } from '../pages/pages';
import { getVisibleTabs, type TabPreferences } from './tabs';

type Props = {
  active: PageKey;
  onChange: Navigate;
  pendingOrdersCount?: number;
  permissions: PermissionMap | undefined;
  role: string | undefined;
  nav: TabPreferences;
};

/** The tab bar at the bottom of the app, with the person's own tabs. */
export function BottomNav({ active, onChange, pendingOrdersCount = 0, permissions, role, nav }: Props) {
  const insets = useInsets();
  // The tab is marked at once, and its page follows when it has rendered.
  const [chosen, choose] = useOptimistic(active);
  const press: Navigate = (page) => {
    haptics.light();
    startTransition(() => {
      choose(page);
      onChange(page);
    });
  };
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
          active={tab.key === chosen}
          badgeCount={tab.key === 'orders' ? pendingOrdersCount : 0}
          onPress={press}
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
