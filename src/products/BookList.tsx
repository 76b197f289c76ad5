import type { ReactElement } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { cardColumns } from '../foundation/look/cardColumns';
import { Icon } from '../foundation/kit/Icon';
import { LongList } from '../foundation/kit/LongList';
import { Text } from '../foundation/kit/Text';
import { colors, FLOATING_ROOM, type } from '../foundation/look/tokens';
import { BookCard, type CardActions } from './BookCard';
import { type BookRow, rowsOf, type Section } from './bookRows';
import type { CardRights } from './cardRights';
import { HOLD_MS } from './CategoryStrip';
import type { ProductCategory } from './productRecords';

type Props = CardRights &
  CardActions & {
    sections: Section[];
    startAgainFor: string;
    empty: ReactElement;
    refreshing: boolean;
    onRefresh: () => void;
    onCategoryActions: (category: ProductCategory) => void;
  };

const TITLE_HEIGHT = 38;
const keyOf = ({ key }: BookRow) => key;
const roughHeight = ({ products }: BookRow): number => (products.length ? 140 : TITLE_HEIGHT);

/** The product list under category headings, with as many cards side by side as fit. */
export function BookList({
  sections,
  startAgainFor,
  empty,
  refreshing,
  onRefresh,
  onCategoryActions,
  ...card
}: Props) {
  const { width } = useWindowDimensions();
  const columns = cardColumns(width);
  const title = (section: Section) => <SectionTitle section={section} onActions={onCategoryActions} />;
  const pinned = ({ section }: BookRow) => <View style={styles.pinned}>{title(section)}</View>;
  const draw = ({ section, products }: BookRow): ReactElement =>
    products.length ? (
      <View style={styles.row}>
        {Array.from({ length: columns }, (_, place) => {
          const product = products[place];
          return product ? (
            <BookCard key={product.id} product={product} {...card} />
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
      asWideAsScreen
      items={rowsOf(sections, columns)}
      keyOf={keyOf}
      heightOf={roughHeight}
      draw={draw}
      startAgainFor={startAgainFor}
      pinned={pinned}
      empty={empty}
      roomBelow={FLOATING_ROOM}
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
    <Pressable delayLongPress={HOLD_MS} onLongPress={act} style={styles.title}>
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
