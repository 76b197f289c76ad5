import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import type { PermissionMap } from '../../foundation/session/permissions';
import { colors, spacing, type } from '../../foundation/look/tokens';
import { filterModuleGroups } from '../moduleGroups';
import type { Navigate } from '../../pages/pages';
import { ModuleGrid } from '../ModuleGrid';
import { HomePanel } from './HomePanel';

/** The tiles that are shown before "View All" is pressed, in this order. */
const FIRST_TILES = ['sale', 'bills', 'orders', 'pay_in', 'party', 'whatsapp', 'purchases', 'upi'];

type Props = { onNavigate: Navigate; permissions: PermissionMap; role: string | undefined };

export function QuickActions({ onNavigate, permissions, role }: Props) {
  const [showsAll, setShowsAll] = useState(false);
  const groups = filterModuleGroups(permissions, role);
  const tiles = groups.flatMap(({ items }) => items);
  const first = FIRST_TILES.flatMap((key) => tiles.filter((tile) => tile.key === key));
  return (
    <HomePanel
      title="Quick Actions"
      link={{ label: showsAll ? 'Show Less' : 'View All', onPress: () => setShowsAll(!showsAll) }}
    >
      {showsAll ? (
        groups.map(({ title, items }) => (
          <View key={title} style={styles.group}>
            <Text style={styles.title}>{title}</Text>
            <ModuleGrid tiles={items} onNavigate={onNavigate} />
          </View>
        ))
      ) : (
        <ModuleGrid tiles={first} onNavigate={onNavigate} />
      )}
    </HomePanel>
  );
}

const styles = StyleSheet.create({
  group: { gap: spacing.sm },
  title: { ...type.tag, color: colors.textMuted },
});
