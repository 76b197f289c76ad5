import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import type { PermissionMap } from '../foundation/session/permissions';
import { colors, fonts, radius, SCREEN_X, spacing } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import { filterModuleGroups } from './moduleGroups';
import { ModuleGrid } from './ModuleGrid';
import type { Navigate, PageKey } from './pages';

type Props = {
  visible: boolean;
  currentPage: PageKey;
  onNavigate: Navigate;
  onClose: () => void;
  permissions: PermissionMap | undefined;
  role: string | undefined;
};

/** Every page that is open to the person, to jump to from anywhere. */
export function QuickSwitchSheet({ visible, currentPage, onNavigate, onClose, permissions, role }: Props) {
  const insets = useInsets();
  return (
    <Modal visible={visible} transparent animationType="fade" statusBarTranslucent onRequestClose={onClose}>
      <View style={styles.screen}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Close page list"
          onPress={onClose}
          style={styles.backdrop}
        />
        <View style={styles.sheet}>
          <View style={styles.head}>
            <Text accessibilityRole="header" style={styles.title}>
              Switch Page
            </Text>
            <IconButton icon="x" label="Close" onPress={onClose} />
          </View>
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
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'flex-end' },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(15, 23, 42, 0.45)' },
  sheet: {
    width: '100%',
    maxWidth: 640,
    maxHeight: '75%',
    alignSelf: 'center',
    borderTopLeftRadius: radius.lg,
    borderTopRightRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: SCREEN_X,
    paddingTop: 14,
    paddingBottom: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  },
  title: { fontFamily: fonts.bodyBold, fontSize: 17, color: colors.text },
  groups: { gap: spacing.xl, paddingHorizontal: SCREEN_X, paddingTop: spacing.lg },
  group: { gap: spacing.md },
  groupTitle: { fontFamily: fonts.bodyBold, fontSize: 12.5, color: colors.textMuted },
});
