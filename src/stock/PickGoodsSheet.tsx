import { type ReactNode, useDeferredValue, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { itemLabel } from '../catalogue/itemLabel';
import type { FeatherName } from '../foundation/kit/Icon';
import { rowColumns } from '../foundation/look/cardColumns';
import { centeredColumn, label } from '../foundation/look/formStyles';
import { BigButton } from '../foundation/kit/BigButton';
import { EmptyState } from '../foundation/kit/EmptyState';
import { FailedState, LoadingState } from '../foundation/kit/LoadState';
import { HiddenWhileTyping } from '../foundation/kit/HiddenWhileTyping';
import { LongList } from '../foundation/kit/LongList';
import { PageSheet } from '../foundation/kit/PageSheet';
import { SearchInput } from '../foundation/kit/SearchInput';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors, radius, SCREEN_X } from '../foundation/look/tokens';
import { useNamedLock } from '../foundation/turns/useNamedLock';
import { haptics } from '../platform/haptics';
import { searchStock } from './godownRows';
import type { GodownStock } from './godowns';
import { GoodsLine } from './GoodsLine';

type Props = {
  title: string;
  subtitle: string;
  onBack: () => void;
  /** Shown above the list or form. */
  head?: ReactNode;
  searchLabel: string;
  /** Shown below the quantity of each item. */
  quantityNote?: string;
  /** The items to choose from; undefined while they are loading. */
  rows: readonly GodownStock[] | undefined;
  problem: string;
  onRetry?: () => void;
  chosen: GodownStock | undefined;
  onChoose: (qualityId?: number) => void;
  /** The button that is shown once an item was chosen. */
  submit: { text: string; icon: FeatherName; work: () => Promise<void> };
  /** The fields to fill in for the chosen item. */
  children: ReactNode;
};

const NONE: GodownStock[] = [];
const keyOf = ({ quality_id }: GodownStock) => quality_id;

/** A form that starts with choosing an item of a godown's stock. */
export function PickGoodsSheet({
  title,
  subtitle,
  onBack,
  head,
  searchLabel,
  quantityNote,
  rows,
  problem,
  onRetry,
  chosen,
  onChoose,
  submit,
  children,
}: Props) {
  const [search, setSearch] = useState('');
  const saving = useNamedLock('godown stock');
  const searchedFor = useDeferredValue(search);
  const draw = (row: GodownStock) => (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={itemLabel(row)}
      onPress={() => {
        haptics.selection();
        onChoose(row.quality_id);
      }}
      style={({ pressed }) => [styles.card, styles.choice, pressed && styles.pressed]}
    >
      <GoodsLine of={row} detail={row.category} quantityNote={quantityNote} qty={row.qty} unit={row.unit} />
    </Pressable>
  );
  return (
    <PageSheet
      title={title}
      subtitle={subtitle}
      onBack={onBack}
      foot={
        chosen && (
          <BigButton
            submits
            text={submit.text}
            icon={submit.icon}
            busy={saving.running}
            onPress={() => void saving.start(submit.work)}
          />
        )
      }
    >
      <HiddenWhileTyping>{head}</HiddenWhileTyping>
      {chosen ? (
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.form}>
          <View style={styles.card}>
            <GoodsLine
              of={{ ...chosen, quality_name: `Grade: ${chosen.quality_name}` }}
              title="Available"
              qty={chosen.qty}
              unit={chosen.unit}
            />
            <SoftButton icon="list" text="Choose something else" onPress={() => onChoose()} />
          </View>
          {children}
        </ScrollView>
      ) : (
        <>
          <View style={styles.search}>
            <Text style={label}>{searchLabel}</Text>
            <SearchInput value={search} onChange={setSearch} placeholder="Search available stock..." />
          </View>
          <LongList
            items={rows ? searchStock(rows, searchedFor) : NONE}
            keyOf={keyOf}
            renderItem={draw}
            columns={rowColumns}
            scrollToTopKey={searchedFor}
            empty={
              problem ? (
                <FailedState message={problem} onRetry={onRetry} />
              ) : !rows ? (
                <LoadingState text="Loading warehouse stock…" />
              ) : (
                <EmptyState
                  icon="inbox"
                  text={rows.length ? 'No matching items.' : 'Source godown currently has 0 stock recorded.'}
                />
              )
            }
          />
        </>
      )}
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  // As wide as the list below it.
  search: { gap: 6, paddingHorizontal: 8, paddingTop: 10 },
  form: { ...centeredColumn(640), gap: 16, padding: SCREEN_X },
  card: {
    gap: 12,
    padding: 12,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  choice: { flex: 1, justifyContent: 'center' },
  pressed: { backgroundColor: colors.surfaceMuted },
});
