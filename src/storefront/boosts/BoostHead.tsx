import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { count, rupeesOrDash } from '../../ads/kit/adLabels';
import { previousDataStyle } from '../../foundation/look/formStyles';
import { KpiRows } from '../../foundation/kit/KpiRows';
import { Panel } from '../../foundation/kit/Panel';
import { Pill } from '../../foundation/kit/Pill';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { TabPills } from '../../foundation/kit/TabPills';
import { Text } from '../../foundation/kit/Text';
import { colors, SECTION_Y, type } from '../../foundation/look/tokens';
import type { BoostFilter } from './boostRules';
import type { BoostProduct, BoostReport } from './boostsClient';

type Props = {
  report: BoostReport;
  /** True while a newly chosen range of days loads. The figures are still those of the previous range. */
  showsPreviousData: boolean;
  wanted: BoostFilter;
  onWant: (wanted: BoostFilter) => void;
  onOpenStore: () => void;
  /** The choice of days, shown first. */
  children: ReactNode;
};

/** Totals of all products, and the filters for the list below. */
export function BoostHead({ report, showsPreviousData, wanted, onWant, onOpenStore, children }: Props) {
  const { products, categories, views, clicks, clickRate, sales, orders } = report;
  const boosted = products.filter(({ isBoosted }) => isBoosted);
  const figures = [
    { label: 'ACTIVE BOOSTS', value: count(boosted.length), sub: 'Featured items live' },
    { label: 'STOREFRONT VIEWS', value: count(views), sub: 'Customer impressions' },
    { label: 'CLICKS & CTR', value: count(clicks), sub: `${clickRate.toFixed(1)}% click rate` },
    {
      label: 'BOOST ORDERS & SALES',
      value: rupeesOrDash(sales),
      sub: `${count(orders)} orders converted`,
      tone: colors.successStrong,
    },
  ];
  return (
    <View style={styles.head}>
      {children}
      <View style={[styles.figures, showsPreviousData && previousDataStyle]}>
        <KpiRows items={figures} />
      </View>
      <Panel
        title="Customer Showcase Live"
        aside={<SoftButton icon="globe" text="View Site" onPress={onOpenStore} />}
        sub="Customers view these at /recommended with special ★ Recommended badges"
        style={styles.showcase}
      />
      <Text accessibilityRole="header" style={styles.heading}>
        Categories Matrix
      </Text>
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
        placeholder="Search product or category..."
      />
      <TabPills
        tabs={[
          { key: 'all', text: `All (${products.length})` },
          { key: 'boosted', text: `★ Boosted (${boosted.length})` },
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
  // A panel leaves room below its text for more content, and this one has none.
  showcase: { paddingBottom: 2 },
  heading: { ...type.heading, color: colors.text },
  categories: { gap: 8 },
});
