import { StyleSheet, View } from 'react-native';
import { Pill } from '../../foundation/kit/Pill';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import type { ProductCategory } from '../productRecords';
import { countTallyViews, type TallyFilter, type TallyRows, type TallyView } from './tallyRows';
import { useTally } from './tallyStore';

type Props = {
  rows: TallyRows;
  categories: ProductCategory[];
  filter: TallyFilter;
  onChoose: (filter: Partial<TallyFilter>) => void;
};

const VIEWS: [TallyView, string][] = [
  ['all', 'All'],
  ['open', 'Not Counted'],
  ['changed', 'Changed'],
  ['counted', 'Counted'],
];

/** Filters the rows of the tally by progress and by category. */
export function TallyFilterChips({ rows, categories, filter, onChoose }: Props) {
  const counts = countTallyViews(rows, useTally());
  const { view, categoryId } = filter;
  return (
    <ScrollRow style={styles.strip} contentContainerStyle={styles.row}>
      {VIEWS.map(([key, text]) => (
        <Pill
          key={key}
          text={`${text} ${counts[key]}`}
          on={key === view}
          onPress={() => onChoose({ view: key })}
        />
      ))}
      <View style={styles.divider} />
      <Pill text="All Categories" usual on={!categoryId} onPress={() => onChoose({ categoryId: 0 })} />
      {categories.map(({ id, name }) => (
        <Pill key={id} text={name} on={id === categoryId} onPress={() => onChoose({ categoryId: id })} />
      ))}
    </ScrollRow>
  );
}

const styles = StyleSheet.create({
  strip: { borderBottomWidth: 1, borderBottomColor: colors.border, backgroundColor: colors.surface },
  row: { alignItems: 'center', gap: 6, paddingHorizontal: SCREEN_X, paddingBottom: 9 },
  divider: { width: 1, height: 22, marginHorizontal: 3, backgroundColor: colors.border },
});
