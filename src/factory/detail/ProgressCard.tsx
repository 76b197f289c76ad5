import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { fmtDT } from '../../foundation/texts/time';
import { colors, type } from '../../foundation/look/tokens';
import { isBatchCooking, isBatchMade, isBatchWaiting } from '../../foundation/records/batchStatus';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';

type Step = { title: string; at: string | null; isNow: boolean };

const stepsOf = (batch: FactoryBatch): Step[] => [
  { title: 'Queued', at: batch.created_at, isNow: isBatchWaiting(batch.status) },
  { title: 'Accepted', at: batch.accepted_at, isNow: batch.status === 'accepted' },
  { title: 'Preparing', at: batch.preparing_at, isNow: isBatchCooking(batch.status) },
  { title: 'Completed', at: batch.completed_at, isNow: isBatchMade(batch.status) },
];

export function ProgressCard({ batch }: { batch: FactoryBatch }) {
  const steps = stepsOf(batch);
  return (
    <Panel title="PRODUCTION PROGRESS">
      {steps.map(({ title, at, isNow }, nth) => {
        const isDone = !!fmtDT(at);
        const next = steps[nth + 1];
        return (
          <View key={title} style={styles.step}>
            <View style={styles.rail}>
              <View style={[styles.dot, isDone && styles.done, isNow && styles.now]}>
                {isDone && <Icon name="check" size={12} color={colors.white} />}
              </View>
              {next && <View style={[styles.connector, isDone && !!next.at && styles.done]} />}
            </View>
            <View style={styles.words}>
              <Text style={[styles.title, !isDone && styles.pending]}>{title}</Text>
              <Text style={styles.time}>{fmtDT(at) || 'Pending'}</Text>
            </View>
          </View>
        );
      })}
    </Panel>
  );
}

const styles = StyleSheet.create({
  step: { flexDirection: 'row', gap: 12 },
  rail: { alignItems: 'center' },
  dot: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 11,
    backgroundColor: colors.border,
  },
  done: { backgroundColor: colors.success },
  now: { backgroundColor: colors.primary },
  connector: { flex: 1, width: 3, backgroundColor: colors.border },
  words: { flex: 1, paddingBottom: 14 },
  title: { ...type.title, color: colors.text },
  pending: { color: colors.textMuted },
  time: { ...type.text, color: colors.textSecondary },
});
