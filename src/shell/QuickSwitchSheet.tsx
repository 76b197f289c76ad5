import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { Text } from '../foundation/kit/Text';
import type { PermissionMap } from '../foundation/session/permissions';
import { colors, SCREEN_X, spacing, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { filterModuleGroups } from './moduleGroups';
import { ModuleGrid } from './ModuleGrid';
import type { Navigate, PageKey } from '../pages/pages';

type Props = {
  visible: boolean;
  currentPage: PageKey;
  onNavigate: Navigate;
  onClose: () => void;
  permissions: PermissionMap | undefined;
  role: string | undefined;
};

/** All pages that the person may open, to switch to from anywhere. */
export function QuickSwitchSheet({ visible, currentPage, onNavigate, onClose, permissions, role }: Props) {
  const { height } = useWindowDimensions();
  const insets = useInsets();
  return (
    <BottomSheet
      visible={visible}
      onClose={onClose}
      slides={false}
      // No padding here, because the list scrolls right to the edge of the screen.
      style={{ maxHeight: height * 0.75, paddingBottom: 0 }}
    >
      <SheetHeader title="Switch Page" onClose={onClose} />
      <ScrollView contentContainerStyle={[styles.groups, { paddingBottom: insets.bottom + spacing.xl }]}>
        {filterModuleGroups(permissions, role).map(({ title, items }) => (
          <View key={title} style={styles.group}>
            <Text style={styles.groupTitle}>{title}</Text>
            <ModuleGrid
              tiles={items}
              currentPage={currentPage}
              onNavigate={(page) => {
                onClose();
                onNavigate(page);
              }}
            />
          </View>
        ))}
      </ScrollView>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  groups: { gap: spacing.xl, paddingHorizontal: SCREEN_X, paddingTop: spacing.lg },
  group: { gap: spacing.md },
  groupTitle: { ...type.tag, color: colors.textMuted },
});
