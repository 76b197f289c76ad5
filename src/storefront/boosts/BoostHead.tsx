import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { count, money } from '../../ads/kit/adLabels';
import { former } from '../../foundation/formStyles';
import { KpiStrip } from '../../foundation/kit/KpiStrip';
import { LineButton } from '../../foundation/kit/LineButton';
import { Pill } from '../../foundation/kit/Pill';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { TabPills } from '../../foundation/kit/TabPills';
import { colors, SECTION_Y } from '../../foundation/tokens';
import { counted } from '../reports/counted';
import type { Wanted } from './boostRules';
import type { BoostProduct, BoostReport } from './boostsClient';

type Props = {
  report: BoostReport;
  /** The figures are still those of other days. */
  isFormer: boolean;
  isWide: boolean;
  wanted: Wanted;
  onWant: (wanted: Wanted) => void;
  onOpenStore: () => void;
  /** Where somebody chooses the days. */
  children: ReactNode;
};

/** What the web store's goods brought together, and what somebody looks for among them. */
export function BoostHead({ report, isFormer, isWide, wanted, onWant, onOpenStore, children }: Props) {
  const { products, categories, views, clicks, clickRate, sales, orders } = report;
  const boosted = products.filter(({ isBoosted }) => isBoosted);
  const figures = [
    { label: 'Active Boosts', value: count(boosted.length) },
    { label: 'Storefront Views', value: count(views) },
    { label: `Clicks · ${clickRate.toFixed(1)}% of views`, value: count(clicks) },
    { label: `Boost Sales · ${counted(orders, 'order')}`, value: money(sales), tone: colors.successStrong },
  ];
  return (
    <View style={styles.head}>
      {children}
      <View style={[styles.figures, isFormer && former]}>
        {(isWide ? [figures] : [figures.slice(0, 2), figures.slice(2)]).map((items) => (
          <KpiStrip key={items[0]?.label} items={items} />
        ))}
      </View>
      <LineButton icon="globe" label="View Site · /recommended" onPress={onOpenStore} />
      <ScrollRow contentContainerStyle={styles.categories}>
        <Pill
          text={`All Categories (${products.length})`}
          on={!wanted.categoryId}
          onPress={() => onWant({ ...wanted, categoryId: '' })}
        />
        {categories.map(({ id, name }) => {
          const isOf = ({ categoryId }: BoostProduct): boolean => categoryId === id;
          const stars = boosted.filter(isOf).length;
          const isOn = wanted.categoryId === id;
          return (
            <Pill
              key={id}
              text={`${name} (${products.filter(isOf).length})${stars ? ` ${stars}★` : ''}`}
              on={isOn}
              onPress={() => onWant({ ...wanted, categoryId: isOn ? '' : id })}
            />
          );
        })}
      </ScrollRow>
      <SearchInput
        value={wanted.search}
        onChange={(search) => onWant({ ...wanted, search })}
        placeholder="Search product or category"
      />
      <TabPills
        tabs={[
          { key: 'all', text: 'All', count: products.length },
          { key: 'boosted', text: '★ Boosted', count: boosted.length },
          { key: 'unboosted', text: 'Non-Boosted' },
        ]}
        value={wanted.show}
        onChange={(show) => onWant({ ...wanted, show })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: SECTION_Y, paddingHorizontal: 8, paddingTop: 12, paddingBottom: 4 },
  figures: { gap: 8 },
  categories: { gap: 8 },
});
