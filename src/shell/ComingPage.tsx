import { StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { Text } from '../foundation/kit/Text';
import { colors, fonts, SCREEN_X, spacing } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import { Header } from './Header';
import { PAGE_BY_KEY } from './pages';
import type { PageInputs } from './screens';
import { getVisibleTabs } from './tabs';

type Props = Pick<PageInputs, 'page' | 'onNavigate' | 'onBack' | 'permissions' | 'role' | 'nav'>;

/** Stands in for a page whose area is not in this version of the app yet. */
export function ComingPage({ page, onNavigate, onBack, permissions, role, nav }: Props) {
  const insets = useInsets();
  const { label, icon, iconSet, accent = colors.primary } = PAGE_BY_KEY[page];
  // For some people every tab is still to come; the header is their way to My Account and out.
  const isTab = getVisibleTabs(permissions, role, nav).some(({ key }) => key === page);
  return (
    <View style={styles.page}>
      {isTab ? (
        <Header onNavigate={onNavigate} />
      ) : (
        <View style={[styles.bar, { paddingTop: insets.top + spacing.md }]}>
          <IconButton icon="arrow-left" label="Back" onPress={onBack} />
        </View>
      )}
      <View style={styles.middle}>
        <View style={[styles.disc, { backgroundColor: `${accent}17` }]}>
          <Icon name={icon} set={iconSet} size={30} color={accent} />
        </View>
        <Text accessibilityRole="header" style={styles.title}>
          {label}
        </Text>
        <Text style={styles.text}>This page comes with its area.</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  bar: { alignItems: 'flex-start', paddingHorizontal: SCREEN_X },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: spacing.sm },
  disc: {
    width: 72,
    height: 72,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: spacing.sm,
  },
  title: { fontFamily: fonts.bodyBold, fontSize: 17, color: colors.text },
  text: { fontFamily: fonts.body, fontSize: 14, color: colors.textMuted },
});
