import type { ReactElement } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ignoreStrayTaps } from '../../foundation/kit/strayTaps';
import { Icon } from '../../foundation/kit/Icon';
import { LongList } from '../../foundation/kit/LongList';
import { Text } from '../../foundation/kit/Text';
import { colors, FLOATING_BUTTON_SPACE, radius, type } from '../../foundation/look/tokens';
import { useNow } from '../../foundation/data/useNow';
import { useIsAnyLockHeld } from '../../foundation/turns/useNamedLock';
import { BATCH_LOCK_PREFIX } from '../batch/batchLock';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';
import { BatchCard, type BatchCardActions } from './BatchCard';
import { type FloorRow, floorRows } from './floorRows';

type Props = BatchCardActions & {
  batches: FactoryBatch[];
  refreshing: boolean;
  onRefresh: () => void;
  onAcceptAll: () => void;
};

/** How often the cards check whether another minute has passed. */
const CLOCK_MS = 5000;

const keyOf = ({ key }: FloorRow) => key;

const ROUGH_HEIGHTS = { section: 34, day: 28, nothing: 90, 'accept all': 64, batch: 240 };
const roughHeight = ({ kind }: FloorRow): number => ROUGH_HEIGHTS[kind];

export function FloorList({ batches, refreshing, onRefresh, onAcceptAll, ...actions }: Props) {
  const rows = floorRows(batches, useNow(CLOCK_MS));
  const draw = (row: FloorRow): ReactElement => {
    if (row.kind === 'accept all') return <AcceptAll waiting={row.waiting} onPress={onAcceptAll} />;
    if (row.kind !== 'batch') return <TextRow kind={row.kind} text={row.text} />;
    const { batch, due, cookedMins } = row;
    return <BatchCard batch={batch} due={due} cookedMins={cookedMins} {...actions} />;
  };
  return (
    <LongList
      fullWidth
      items={rows}
      keyOf={keyOf}
      estimateHeight={roughHeight}
      renderItem={draw}
      spaceBelow={FLOATING_BUTTON_SPACE}
      refreshing={refreshing}
      onRefresh={onRefresh}
    />
  );
}

function TextRow({ kind, text }: { kind: 'section' | 'day' | 'nothing'; text: string }) {
  if (kind === 'nothing') return <Text style={styles.nothing}>{text}</Text>;
  return (
    <View style={styles.line}>
      {kind === 'day' && <Icon name="calendar" size={15} color={colors.textSecondary} />}
      <Text accessibilityRole="header" numberOfLines={1} style={kind === 'day' ? styles.day : styles.section}>
        {text}
      </Text>
    </View>
  );
}

function AcceptAll({ waiting, onPress }: { waiting: number; onPress: () => void }) {
  const busy = useIsAnyLockHeld(BATCH_LOCK_PREFIX);
  const text = `Sabhi Accept Karo (${waiting} batch ek saath)`;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={text}
      aria-disabled={busy}
      disabled={busy}
      needsOffscreenAlphaCompositing
      // The button appears above the first batch when a second one arrives. `ignoreStrayTaps` ignores a tap that was
      // aimed at what was there before.
      onPress={ignoreStrayTaps(onPress)}
      style={({ pressed }) => [styles.acceptAll, (pressed || busy) && styles.dim]}
    >
      <Icon name="check-circle" size={20} color={colors.white} />
      <Text style={styles.acceptAllText}>{text}</Text>
      <Icon name="arrow-right" size={20} color={colors.white} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  line: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 6,
    minHeight: 28,
    paddingHorizontal: 6,
    paddingBottom: 2,
  },
  section: { flexShrink: 1, ...type.title, color: colors.text },
  day: { flexShrink: 1, ...type.heading, color: colors.textSecondary },
  nothing: { paddingVertical: 26, ...type.title, textAlign: 'center', color: colors.textSecondary },
  acceptAll: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderRadius: radius.md,
    backgroundColor: colors.success,
  },
  dim: { opacity: 0.6 },
  acceptAllText: { flex: 1, ...type.title, color: colors.white },
});
