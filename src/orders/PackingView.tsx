import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../foundation/kit/EmptyState';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors, fonts, SCREEN_X } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import type { Navigate } from '../shell/pages';
import { UserAvatarBtn } from '../shell/UserAvatarBtn';

type Props = {
  /** The orders page is the one in front. */
  active: boolean;
  /** Goes on to the full orders board. */
  onShowAll: () => void;
  onNavigate: Navigate;
};

/** The packers' board. */
export function PackingView({ onShowAll, onNavigate }: Props) {
  const insets = useInsets();
  return (
    <View style={[styles.page, { paddingTop: insets.top }]}>
      <View style={styles.header}>
        <Text accessibilityRole="header" style={styles.title}>
          Packing
        </Text>
        <SoftButton icon="list" text="Sab Orders" onPress={onShowAll} />
        <UserAvatarBtn size={30} onNavigate={onNavigate} />
      </View>
      <EmptyState icon="package" text="The packers’ list is still to come." />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: SCREEN_X, height: 60 },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: 18, color: colors.text },
});
