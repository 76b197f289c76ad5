import { Pressable, StyleSheet, View } from 'react-native';
import { showQuestionAlert } from '../../foundation/alerts/alertStore';
import { Hint } from '../../foundation/kit/Hint';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { type Id, sameId } from '../../foundation/records/ids';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, spacing, tabularDigits, type } from '../../foundation/look/tokens';
import { useNow } from '../../foundation/data/useNow';
import { useLabelQuota } from '../labelQuota';
import {
  type LabelDay,
  printedAgo,
  resetLabelCount,
  todaysLabelCounts,
  useLabelHistory,
} from './labelHistory';
import { useToday } from '../../foundation/data/useToday';
import { dayInIndia } from '../../foundation/texts/time';

const lastText = ({ lastPrintedCopies = 1, lastPrintedTitle }: Partial<LabelDay>): string =>
  `Last: ${lastPrintedCopies}× ${lastPrintedTitle}`;

const jobsText = (count: number): string => `${count} job${count === 1 ? '' : 's'}`;

/**
 * How many labels this person has printed today or, until the back office has reported that, this phone. A limit of
 * 0 means that there is none.
 */
function useTodayCount(): { count: number; limit: number } {
  const { quota } = useLabelQuota();
  const { totalLabels } = todaysLabelCounts(
    useLabelHistory(({ day }) => day),
    useToday(),
  );
  return { count: quota?.used ?? totalLabels, limit: Math.max(0, quota?.limit ?? 0) };
}

/** Shows what this phone has printed today, and offers to reset the count. */
function askToReset(): void {
  const { totalLabels, totalJobs, lastPrintedAt, ...last } = todaysLabelCounts(
    useLabelHistory.getState().day,
  );
  showQuestionAlert(
    "Today's Print Count",
    [
      `Total labels printed today: ${totalLabels} across ${jobsText(totalJobs)}.`,
      lastPrintedAt && `${lastText(last)} (${printedAgo(lastPrintedAt)})`,
      "\nDo you want to reset today's counter to 0?",
    ]
      .filter(Boolean)
      .join('\n'),
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Reset Counter', style: 'destructive', onPress: resetLabelCount },
    ],
  );
}

/** A line with the number of labels printed today and, if the last ones were for this product, their time. */
export function LabelCountLine({ productId }: { productId: Id }) {
  const now = useNow(60_000);
  const { count, limit } = useTodayCount();
  const { day, recent } = useLabelHistory();
  const { totalJobs } = todaysLabelCounts(day, dayInIndia(now));
  const [last] = recent;
  const words = [
    `Today: ${count}${limit ? ` / ${limit}` : ''} printed${totalJobs ? ` (${totalJobs} jobs)` : ''}`,
    last &&
      sameId(last.productId, productId) &&
      `Last: ${last.copies || 1}× ${printedAgo(last.printedAt, now)}`,
  ];
  return (
    <Pressable accessibilityRole="button" hitSlop={8} onPress={askToReset}>
      <Hint text={joinWithDots(...words)} />
    </Pressable>
  );
}

/** How many labels were printed today, and the limit. A tap offers to reset the count. */
export function LabelCountBar() {
  const now = useNow(60_000);
  const { count, limit } = useTodayCount();
  const { totalJobs, lastPrintedAt, ...last } = todaysLabelCounts(
    useLabelHistory(({ day }) => day),
    dayInIndia(now),
  );
  const isUsedUp = limit > 0 && count >= limit;
  return (
    <Pressable
      accessibilityRole="button"
      onPress={askToReset}
      style={[styles.bar, isUsedUp && styles.usedUp]}
    >
      <Icon name="tag" size={16} color={isUsedUp ? colors.danger : colors.primary} />
      <View style={styles.texts}>
        <Text style={styles.count}>
          {`${count}${limit ? ` of ${limit}` : ''} labels printed today${totalJobs ? ` · ${jobsText(totalJobs)}` : ''}`}
        </Text>
        <Text numberOfLines={1} style={styles.last}>
          {lastPrintedAt
            ? `${lastText(last)} · ${printedAgo(lastPrintedAt, now)}`
            : 'Tap to view details or reset counter'}
        </Text>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderRadius: radius.sm,
    backgroundColor: colors.primarySoft,
  },
  usedUp: { backgroundColor: colors.dangerSoft },
  texts: { flex: 1 },
  count: { ...tabularDigits, ...type.labelStrong, color: colors.text },
  last: { ...type.label, color: colors.textMuted },
});
