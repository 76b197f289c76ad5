import type { ReactElement } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { cardColumns } from '../foundation/look/cardColumns';
import { Icon } from '../foundation/kit/Icon';
import { LongList } from '../foundation/kit/LongList';
import { Text } from '../foundation/kit/Text';
import { colors, FLOATING_BUTTON_SPACE, type } from '../foundation/look/tokens';
import { ProductBookCard, type ProductCardActions } from './ProductBookCard';
import { type ProductBookRow, productBookRows, type Section } from './productBookRows';
import type { ProductCardRights } from './productCardRights';
import { CATEGORY_LONG_PRESS_MS } from './CategoryStrip';
import type { ProductCategory } from './productRecords';

type Props = ProductCardRights &
  ProductCardActions & {
    sections: Section[];
    scrollToTopKey: string;
    empty: ReactElement;
    refreshing: boolean;
    onRefresh: () => void;
    onCategoryActions: (category: ProductCategory) => void;
  };

const TITLE_HEIGHT = 38;
const keyOf = ({ key }: ProductBookRow) => key;
const roughHeight = ({ products }: ProductBookRow): number => (products.length ? 140 : TITLE_HEIGHT);

/** The product list under category headings, with as many cards side by side as fit. */
export function ProductBookList({
  sections,
  scrollToTopKey,
  empty,
  refreshing,
  onRefresh,
  onCategoryActions,
  ...card
}: Props) {
  const columns = cardColumns(useWindowDimensions());
  const title = (section: Section) => <SectionTitle section={section} onActions={onCategoryActions} />;
  const pinned = ({ section }: ProductBookRow) => <View style={styles.pinned}>{title(section)}</View>;
  const draw = ({ section, products }: ProductBookRow): ReactElement =>
    products.length ? (
      <View style={styles.row}>
        {Array.from({ length: columns }, (_, place) => {
          const product = products[place];
          return product ? (
            <ProductBookCard key={product.id} product={product} {...card} />
          ) : (
            <View key={-place} style={styles.emptyCell} />
          );
        })}
      </View>
    ) : (
      title(section)
    );
  return (
    <LongList
      fullWidth
      items={productBookRows(sections, columns)}
      keyOf={keyOf}
      estimateHeight={roughHeight}
      renderItem={draw}
      scrollToTopKey={scrollToTopKey}
      renderStickyHeader={pinned}
      empty={empty}
      spaceBelow={FLOATING_BUTTON_SPACE}
      refreshing={refreshing}
      onRefresh={onRefresh}
    />
  );
}

type TitleProps = { section: Section; onActions: (category: ProductCategory) => void };

function SectionTitle({ section: { title, category }, onActions }: TitleProps) {
  if (!category)
    return (
      <View style={styles.title}>
        <Text accessibilityRole="header" style={styles.titleText}>
          {title}
        </Text>
      </View>
    );
  const act = (): void => onActions(category);
  return (
    <Pressable delayLongPress={CATEGORY_LONG_PRESS_MS} onLongPress={act} style={styles.title}>
      <Text accessibilityRole="header" numberOfLines={1} style={styles.titleText}>
        {title}
      </Text>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Rename or delete ${category.name}`}
        hitSlop={10}
        onPress={act}
        style={styles.dots}
      >
        <Icon name="more-horizontal" size={18} color={colors.textMuted} />
      </Pressable>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', gap: 8 },
  emptyCell: { flex: 1 },
  pinned: { paddingTop: 4, paddingHorizontal: 8, backgroundColor: colors.bg },
  title: { flexDirection: 'row', alignItems: 'center', minHeight: TITLE_HEIGHT, paddingLeft: 8 },
  titleText: { flex: 1, ...type.heading, color: colors.text },
  dots: { width: 44, height: 32, alignItems: 'center', justifyContent: 'center' },
});
