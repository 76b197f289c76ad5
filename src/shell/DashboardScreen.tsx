import { RefreshControl, ScrollView, StyleSheet, View } from 'react-native';
import { useHeaderPaddingRight } from '../foundation/look/floatingButtonSpace';
import { centeredColumn } from '../foundation/look/formStyles';
import { FitText } from '../foundation/kit/FitText';
import { Icon } from '../foundation/kit/Icon';
import { LoadingOrFailedState } from '../foundation/kit/LoadState';
import { Logo } from '../foundation/kit/Logo';
import { RefreshButton } from '../foundation/kit/RefreshButton';
import { Text } from '../foundation/kit/Text';
import { useUser } from '../foundation/session/useUser';
import { ageLabel } from '../foundation/texts/time';
import { colors, radius, SCREEN_X, spacing, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { greetingAt } from './dashboard/homeRules';
import { Overview } from './dashboard/Overview';
import { useDashboardPage } from './dashboard/useDashboardPage';
import type { PageInputs } from './screens';
import { UserAvatarBtn } from '../pages/UserAvatarBtn';

type Props = Pick<PageInputs, 'active' | 'onNavigate' | 'permissions' | 'role'>;

/** The owner's home page with the figures of the day. */
export function DashboardScreen({ active, onNavigate, permissions, role }: Props) {
  const { figures, trend, now, error, refreshing, refresh } = useDashboardPage(active);
  const name = useUser()?.username;
  const insets = useInsets();
  const paddingRight = useHeaderPaddingRight();

  const heldSince = figures?.storedAt ?? (error ? figures?.fetchedAt : undefined);
  return (
    <View style={styles.page}>
      <View style={[styles.header, { paddingTop: insets.top + spacing.sm, paddingRight }]}>
        <Logo size={36} />
        <View style={styles.words}>
          <View style={styles.caption}>
            <View style={styles.dot} />
            <Text style={styles.captionText}>HOME · LIVE PULSE</Text>
          </View>
          <FitText
            accessibilityRole="header"
            text={greetingAt(new Date(now).getHours()) + (name ? `, ${name}` : '')}
            size={17}
            smallest={13}
            style={styles.greeting}
          />
        </View>
        <RefreshButton busy={refreshing} onPress={refresh} />
        <UserAvatarBtn size={34} onNavigate={onNavigate} />
      </View>
      {figures ? (
        <ScrollView
          refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
          contentContainerStyle={styles.content}
        >
          {heldSince !== undefined && (
            <View accessibilityRole="alert" style={styles.strip}>
              <Icon name="wifi-off" size={15} color={colors.warning} />
              <Text style={styles.stripText}>
                Using cached data · {error && `${error} · `}
                {ageLabel(heldSince, now)}
              </Text>
            </View>
          )}
          <Overview
            figures={figures}
            trend={trend}
            onNavigate={onNavigate}
            permissions={permissions}
            role={role}
          />
        </ScrollView>
      ) : (
        <LoadingOrFailedState
          retryLabel="Try Again"
          problem={refreshing ? '' : error}
          loading="Loading live overview..."
          onRetry={refresh}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingLeft: SCREEN_X,
    paddingBottom: 10,
    borderBottomWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  words: { flex: 1, gap: 1 },
  caption: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: colors.coGreen },
  captionText: { ...type.mark, letterSpacing: 0.8, color: colors.textMuted },
  greeting: { ...type.strong, color: colors.text },
  content: {
    ...centeredColumn(840),
    gap: spacing.md,
    padding: SCREEN_X,
  },
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: 10,
    borderRadius: radius.field,
    backgroundColor: colors.warningSoft,
  },
  stripText: { flex: 1, ...type.tag, color: colors.warningInk },
});
