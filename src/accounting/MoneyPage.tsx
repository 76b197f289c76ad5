import type { ReactElement, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { former } from '../foundation/look/formStyles';
import { EmptyState } from '../foundation/kit/EmptyState';
import type { FeatherName } from '../foundation/kit/Icon';
import { type KpiItem, KpiStrip } from '../foundation/kit/KpiStrip';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { PageList, panelItems } from '../foundation/kit/PageList';
import { RangePills } from '../foundation/kit/RangePills';
import { SearchInput } from '../foundation/kit/SearchInput';
import { colors, SECTION_Y } from '../foundation/look/tokens';
import type { MoneyList } from './useMoneyList';

type Props<Data> = {
  title: string;
  subtitle: string;
  onBack: () => void;
  action: { label: string; onPress: () => void };
  list: MoneyList<Data>;
  searchFor: string;
  figures: KpiItem[];
  /** One for each payment; none until there is an answer. */
  rows: ReactElement[] | undefined;
  empty: { icon: FeatherName; text: string };
  /** What opens over the page. */
  children: ReactNode;
};

/** A page that lists money of some days and books more of it. */
export function MoneyPage<Data>({ list, searchFor, figures, rows, empty, children, ...header }: Props<Data>) {
  const isFormer = list.isFormer && !!rows;
  return (
    <View style={styles.page}>
      <MoneyHeader {...header} />
      <PageList
        problem={list.error}
        head={
          <View style={styles.head}>
            <RangePills value={list.range} onChange={list.setRange} />
            <SearchInput value={list.search} onChange={list.setSearch} placeholder={searchFor} />
            <View style={isFormer && former}>
              <KpiStrip items={rows ? figures : figures.map(({ label }) => ({ label, value: '–' }))} />
            </View>
          </View>
        }
        items={rows?.length === 0 ? [<EmptyState key="none" {...empty} />] : rows && panelItems(rows)}
        isFormer={isFormer}
        refreshing={list.refreshing}
        onRefresh={list.refresh}
        onRetry={list.retry}
      />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
});
