import { memo } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { itemLabel } from '../../catalogue/itemLabel';
import { tellDone } from '../../foundation/alerts/alertStore';
import { tellNotDone } from '../../foundation/alerts/tellNotBooked';
import { rowColumns } from '../../foundation/look/cardColumns';
import { BigButton } from '../../foundation/kit/BigButton';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { UnloadedState } from '../../foundation/kit/LoadState';
import { LongList } from '../../foundation/kit/LongList';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { useNewestWins } from '../../foundation/data/newestWins';
import { roundTo } from '../../foundation/texts/numbers';
import { unfinishedOf, useUnfinished } from '../../foundation/storage/unfinished';
import { colors, fonts } from '../../foundation/look/tokens';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import { ItemName } from '../parts/ItemName';
import { QtyField } from '../parts/QtyField';
import { type CountSheetRow, fetchCountSheet, saveFactoryCount } from './factoryStock';
import { rowFrame } from './rowFrame';
import { stockLabel } from './stockLabel';

type Props = { visible: boolean; onClose: () => void; onSaved: () => void };

/** Sets the factory's stock to what somebody counted there. */
export const FactoryCountSheet = ({ visible, ...sheet }: Props) =>
  visible ? <CountSheet {...sheet} /> : null;

const keyOf = ({ location_id, quality_id }: CountSheetRow): string => `${location_id}:${quality_id}`;

/** How much more lies there than the books have, to the milligram. */
const differenceOf = ({ system_qty }: CountSheetRow, counted: number | undefined): number =>
  counted === undefined ? 0 : roundTo(counted - system_qty, 6);

const KEY = 'factory count';

function CountSheet({ onClose, onSaved }: Omit<Props, 'visible'>) {
  const page = usePageData({ active: true, read: fetchCountSheet, otherwise: '' });
  const rows = page.data;
  const counting = useUnfinished<Record<string, number>>(KEY, () => ({}));
  const counted = counting.value;
  const saving = useOneAtATime(KEY);
  const opening = useNewestWins();
  const { width } = useWindowDimensions();
  const changed = (rows ?? []).filter((row) => differenceOf(row, counted[keyOf(row)]) !== 0);

  async function save(): Promise<void> {
    const isStillOpen = opening.ask();
    // The sheet is as old as its opening: what nobody counted may have been cooked with since.
    const saved = changed.length
      ? await saveFactoryCount(
          changed.map((row) => ({
            location_id: row.location_id,
            quality_id: row.quality_id,
            counted: counted[keyOf(row)]!,
          })),
        )
      : { success: true as const, changed: 0, short_value: 0 };
    if (!saved.success) return tellNotDone(saved, 'Not saved');
    haptics.success();
    const short = saved.short_value && ` Short ${rupees(saved.short_value)}.`;
    tellDone(
      'Count saved',
      saved.changed ? `${saved.changed} item(s) changed.${short || ''}` : 'Everything matched.',
    );
    // What was counted while this was being saved is still to be saved.
    const left = Object.entries(unfinishedOf<typeof counted>(KEY) ?? {}).filter(
      ([key, qty]) => qty !== counted[key],
    );
    counting.change(Object.fromEntries(left));
    onSaved();
    if (isStillOpen() && !left.length) onClose();
  }

  const count = (key: string, qty: number): void => counting.change((now) => ({ ...now, [key]: qty }));
  const draw = (row: CountSheetRow) => <CountRow row={row} counted={counted[keyOf(row)]} onCount={count} />;

  return (
    <PageSheet
      title="Stock count"
      subtitle={changed.length ? `${changed.length} changed` : 'Change only what differs'}
      onBack={onClose}
      foot={
        <BigButton
          submits
          text="Save count"
          busy={saving.running}
          disabled={!rows?.length}
          onPress={() => void saving.start(save)}
        />
      }
    >
      <LongList
        items={rows ?? NONE}
        keyOf={keyOf}
        draw={draw}
        columns={rowColumns(width)}
        empty={
          rows ? (
            <EmptyState icon="clipboard" text="Nothing to count in the factory." />
          ) : (
            <UnloadedState title="Could not load the stock" problem={page.error} onRetry={page.retry} />
          )
        }
      />
    </PageSheet>
  );
}

const NONE: CountSheetRow[] = [];

type RowProps = {
  row: CountSheetRow;
  counted: number | undefined;
  onCount: (key: string, qty: number) => void;
};

const CountRow = memo(function CountRow({ row, counted, onCount }: RowProps) {
  const { store, system_qty, unit, is_weight } = row;
  const difference = differenceOf(row, counted);
  return (
    <View style={rowFrame}>
      <View style={styles.words}>
        <ItemName item={row} numberOfLines={4} />
        <Text
          numberOfLines={2}
          style={[styles.system, difference < 0 && styles.less, difference > 0 && styles.more]}
        >
          {store} · {`system\u00a0${stockLabel(system_qty, unit)}`}
          {difference !== 0 && ` · ${difference > 0 ? '+' : ''}${stockLabel(difference, unit)}`}
        </Text>
      </View>
      <QtyField
        // A list gives a row that scrolls away to another grade, and the focus must not go along.
        key={keyOf(row)}
        label={`${itemLabel(row)}, ${store}`}
        value={counted ?? system_qty}
        unit={unit}
        isWeight={is_weight}
        on={difference !== 0}
        onChange={(qty) => onCount(keyOf(row), qty)}
      />
    </View>
  );
});

const styles = StyleSheet.create({
  words: { flex: 1 },
  system: { fontFamily: fonts.bodyMedium, fontSize: 12, lineHeight: 17, color: colors.textMuted },
  less: { color: colors.danger },
  more: { color: colors.successStrong },
});
