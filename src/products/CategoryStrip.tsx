import { Pressable, StyleSheet } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { ScrollRow } from '../foundation/kit/ScrollRow';
import { Text } from '../foundation/kit/Text';
import { colors, SCREEN_X } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import type { ProductBookCounts, ProductBookFilter } from './productBookRows';
import type { ProductCategory } from './productRecords';
import { productStyles as looks } from './productStyles';

type Props = {
  categories: ProductCategory[];
  counts: ProductBookCounts;
  filter: Omit<ProductBookFilter, 'search'>;
  onFilter: (filter: Partial<ProductBookFilter>) => void;
  onCategoryActions: (category: ProductCategory) => void;
  onAdd: () => void;
};

/** How long a category has to be pressed until its actions open. */
export const CATEGORY_LONG_PRESS_MS = 350;

export function CategoryStrip({ categories, counts, filter, onFilter, onCategoryActions, onAdd }: Props) {
  const { categoryId, onlyLow } = filter;
  return (
    <ScrollRow style={styles.strip} contentContainerStyle={styles.row}>
      <CategoryPill
        text="All"
        count={counts.all}
        on={!categoryId && !onlyLow}
        onPress={() => onFilter({ categoryId: 0, onlyLow: false })}
      />
      {categories.map((category) => (
        <CategoryPill
          key={category.id}
          text={category.name}
          count={counts.in.get(category.id) ?? 0}
          on={category.id === categoryId}
          onPress={() => onFilter({ categoryId: category.id === categoryId ? 0 : category.id })}
          onHold={() => onCategoryActions(category)}
        />
      ))}
      <CategoryPill
        text="Low stock"
        count={counts.low}
        on={onlyLow}
        look={looks.catPillLow}
        onPress={() => onFilter({ onlyLow: !onlyLow })}
      />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="New category"
        hitSlop={{ top: 4, bottom: 4 }}
        onPress={onAdd}
        style={[looks.catPill, looks.catPillAdd]}
      >
        <Icon name="plus" size={14} color={colors.primary} />
        <Text style={[looks.catPillText, styles.add]}>Category</Text>
      </Pressable>
    </ScrollRow>
  );
}

type PillProps = {
  text: string;
  count: number;
  on: boolean;
  look?: object;
  onPress: () => void;
  onHold?: () => void;
};

const CategoryPill = ({ text, count, on, look = looks.catPillActive, onPress, onHold }: PillProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={`${text} ${count}`}
    aria-selected={on}
    aria-pressed={on}
    hitSlop={{ top: 4, bottom: 4 }}
    delayLongPress={CATEGORY_LONG_PRESS_MS}
    onPress={() => {
      haptics.selection();
      onPress();
    }}
    onLongPress={onHold}
    style={[looks.catPill, on && look]}
  >
    <Text style={[looks.catPillText, on && looks.catPillTextActive]}>{text}</Text>
    <Text style={[looks.catPillCount, on && looks.catPillCountActive]}>{count}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  strip: { borderBottomWidth: 1, borderBottomColor: colors.border, backgroundColor: colors.surface },
  row: { alignItems: 'center', gap: 6, paddingHorizontal: SCREEN_X, paddingBottom: 10 },
  add: { color: colors.primary },
});
