import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { pill, pillText } from '../../foundation/look/formStyles';
import { BarChart } from '../../foundation/kit/BarChart';
import { FitText } from '../../foundation/kit/FitText';
import { TabPills } from '../../foundation/kit/TabPills';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { ageLabel } from '../../foundation/texts/time';
import { colors, spacing, type } from '../../foundation/look/tokens';
import type { TrendRange } from './dashboard';
import { HomePanel } from './HomePanel';
import type { DashboardPage } from './useDashboardPage';
import { useNow } from '../../foundation/data/useNow';

const RANGES: { key: TrendRange; text: string }[] = [
  { key: 'this_week', text: 'Week' },
  { key: 'this_month', text: 'Month' },
  { key: 'last_month', text: 'Last Month' },
];

export function TrendPanel({ shown }: { shown: DashboardPage['trend'] }) {
  const { range, trend, isWaiting, failed, reload, show } = shown;
  const now = useNow(60_000);
  return (
    <HomePanel title="Sales Trend">
      <TabPills tabs={RANGES} value={range} onChange={show} />
      <View style={!trend && styles.empty}>
        {trend && (
          // The previous chart is faded while another range is loading, so that nobody reads it as the new one.
          <View style={[styles.chart, isWaiting && styles.former]} aria-hidden={isWaiting}>
            <View style={styles.totals}>
              <View style={styles.total}>
                <FitText text={rupees(trend.totalSale)} size={22} style={styles.amount} />
              </View>
              <Text style={[styles.growth, { color: trend.growthPct >= 0 ? colors.success : colors.danger }]}>
                {trend.growthText}
              </Text>
            </View>
            <BarChart data={trend.data} labels={trend.labels} />
            {trend.storedAt !== undefined && (
              <Text style={styles.note}>Updated {ageLabel(trend.storedAt, now)}</Text>
            )}
          </View>
        )}
        {isWaiting && (
          <View style={styles.over}>
            {failed ? (
              <>
                <Text style={styles.note}>This trend could not be loaded</Text>
                <Pressable accessibilityRole="button" onPress={reload} style={pill}>
                  <Text style={pillText}>Try Again</Text>
                </Pressable>
              </>
            ) : (
              <ActivityIndicator color={colors.primary} accessibilityLabel="Loading the trend" />
            )}
          </View>
        )}
      </View>
    </HomePanel>
  );
}

const styles = StyleSheet.create({
  empty: { minHeight: 150 },
  chart: { gap: spacing.md },
  former: { opacity: 0.2 },
  totals: { flexDirection: 'row', alignItems: 'baseline', gap: spacing.md },
  total: { flex: 1 },
  amount: { ...type.strongFigure, color: colors.text },
  // A long text from the back office must not squeeze the amount.
  growth: { maxWidth: '50%', ...type.tag, textAlign: 'right' },
  note: { ...type.label, color: colors.textSecondary },
  over: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', gap: spacing.sm },
});
