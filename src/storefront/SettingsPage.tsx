import type { ReactNode } from 'react';
import { RefreshControl, ScrollView, StyleSheet, View } from 'react-native';
import { useFloatingButtonSpace } from '../foundation/look/floatingButtonSpace';
import { centeredColumn, MAX_LIST_WIDTH } from '../foundation/look/formStyles';
import { colors, FLOATING_BUTTON_SPACE, SCREEN_X, SECTION_Y } from '../foundation/look/tokens';

export type PullToRefresh = { refreshing: boolean; refresh: () => void };

type Props = PullToRefresh & {
  /** Fixed below the panels, which scroll. */
  foot?: ReactNode;
  children: ReactNode;
};

/** A scrolling column of settings panels. */
export function SettingsPage({ refreshing, refresh, foot, children }: Props) {
  const floatingRoom = useFloatingButtonSpace();
  return (
    <>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
        contentContainerStyle={styles.content}
      >
        {children}
      </ScrollView>
      {foot && <View style={[styles.foot, { paddingRight: floatingRoom + SCREEN_X }]}>{foot}</View>}
    </>
  );
}

const styles = StyleSheet.create({
  content: {
    ...centeredColumn(MAX_LIST_WIDTH),
    gap: SECTION_Y,
    padding: SCREEN_X,
    paddingBottom: FLOATING_BUTTON_SPACE + SCREEN_X,
  },
  foot: {
    paddingVertical: 12,
    paddingLeft: SCREEN_X,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
});
