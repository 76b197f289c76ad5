import { Pressable, StyleSheet, View } from 'react-native';
import { askStaff } from '../../foundation/alerts/alertStore';
import { Hint } from '../../foundation/kit/Hint';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { type Id, sameId } from '../../foundation/records/ids';
import { dotted } from '../../foundation/texts/text';
import { colors, evenDigits, radius, spacing, type } from '../../foundation/look/tokens';
import { useNow } from '../../foundation/data/useNow';
import { useLabelQuota } from '../labelQuota';
import { type LabelDay, countOf, printedAgo, startCountAnew, useLabelHistory } from './labelHistory';
import { useToday } from '../../foundation/data/useToday';
import { dayInIndia } from '../../foundation/texts/time';

const lastText = ({ lastPrintedCopies = 1, lastPrintedTitle }: Partial<LabelDay>): string =>
  `Last: ${lastPrintedCopies}× ${lastPrintedTitle}`;

const jobs = (count: number): string => `${count} job${count === 1 ? '' : 's'}`;

/** Labels printed today: by the person, as far as the back office has told, else by this phone. No limit is 0. */
function useTodayCount(): { count: number; limit: number } {
  const { quota } = useLabelQuota();
  const { totalLabels } = countOf(
    useLabelHistory(({ day }) => day),
    useToday(),
  );
  return { count: quota?.used ?? totalLabels, limit: Math.max(0, quota?.limit ?? 0) };
}

/** Tells what this phone has printed today, and offers to count anew. */
function askToStartAnew(): void {
  const { totalLabels, totalJobs, lastPrintedAt, ...last } = countOf(useLabelHistory.getState().day);
  askStaff(
    "Today's Print Count",
    [
      `Total labels printed today: ${totalLabels} across ${jobs(totalJobs)}.`,
      lastPrintedAt && `${lastText(last)} (${printedAgo(lastPrintedAt)})`,
      "\nDo you want to reset today's counter to 0?",
    ]
      .filter(Boolean)
      .join('\n'),
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Reset Counter', style: 'destructive', onPress: startCountAnew },
    ],
  );
}

/** Today's count in one line over a product's label, with when that product was last printed. */
export function ShortCountBar({ productId }: { productId: Id }) {
  const now = useNow(60_000);
  const { count, limit } = useTodayCount();
  const { day, recent } = useLabelHistory();
  const { totalJobs } = countOf(day, dayInIndia(now));
  const [last] = recent;
  const words = [
    `Today: ${count}${limit ? ` / ${limit}` : ''} printed${totalJobs ? ` (${totalJobs} jobs)` : ''}`,
    last &&
      sameId(last.productId, productId) &&
      `Last: ${last.copies || 1}× ${printedAgo(last.printedAt, now)}`,
  ];
  return (
    <Pressable accessibilityRole="button" hitSlop={8} onPress={askToStartAnew}>
      <Hint text={dotted(...words)} />
    </Pressable>
  );
}

/** How many labels were printed today, and of how many. A press offers to count anew. */
export function CountBar() {
  const now = useNow(60_000);
  const { count, limit } = useTodayCount();
  const { totalJobs, lastPrintedAt, ...last } = countOf(
    useLabelHistory(({ day }) => day),
    dayInIndia(now),
  );
  const isUsedUp = limit > 0 && count >= limit;
  return (
    <Pressable
      accessibilityRole="button"
      onPress={askToStartAnew}
      style={[styles.bar, isUsedUp && styles.usedUp]}
    >
      <Icon name="tag" size={16} color={isUsedUp ? colors.danger : colors.primary} />
      <View style={styles.texts}>
        <Text style={styles.count}>
          {`${count}${limit ? ` of ${limit}` : ''} labels printed today${totalJobs ? ` · ${jobs(totalJobs)}` : ''}`}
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
  count: { ...evenDigits, ...type.labelStrong, color: colors.text },
  last: { ...type.label, color: colors.textMuted },
});
