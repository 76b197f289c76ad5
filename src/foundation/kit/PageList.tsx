import { type ReactElement, type ReactNode, type Ref, useEffect } from 'react';
import { FlatList, RefreshControl, StyleSheet, View } from 'react-native';
import { column, former, LIST_WIDTH, PAD, panel } from '../look/formStyles';
import { colors, FLOATING_ROOM, SCREEN_X, SECTION_Y, type } from '../look/tokens';
import { useScreenChange } from './doubleTaps';
import { Hint } from './Hint';
import { ROSE } from './kitColors';
import { UnloadedState } from './LoadState';
import { Text } from './Text';

/** What a page can do with its list. */
export type PageListHandle = { scrollToOffset: (to: { offset: number; animated?: boolean }) => void };

type Props = {
  list?: Ref<PageListHandle>;
  /** Why there is nothing, or why it may be old. It stays in sight however far somebody has scrolled. */
  problem?: string;
  /** What it says until there is something to show. */
  loading?: string;
  /** Stands above the list and scrolls with it. */
  head?: ReactElement;
  /** The first item is a panel, which keeps its distance by itself. */
  startsWithPanel?: boolean;
  /** Cards and rows with their keys; none until there is something to list. Only those near the screen are drawn. */
  items: ReactElement[] | undefined;
  /** The items are still those of something else. */
  isFormer?: boolean;
  refreshing: boolean;
  onRefresh: () => void;
  /** None where another try would end the same way. */
  onRetry?: () => unknown;
};

/** The body of a page that lists something, or that waits for it. */
export function PageList({
  list,
  problem,
  loading,
  head,
  startsWithPanel,
  items,
  isFormer = false,
  refreshing,
  onRefresh,
  onRetry,
}: Props) {
  // Rows come and go by themselves, too.
  const order = items?.map(({ key }) => key).join();
  const noteChange = useScreenChange();
  useEffect(noteChange, [noteChange, order]);
  const standIn = <UnloadedState key="unloaded" problem={problem} loading={loading} onRetry={onRetry} />;
  return (
    <>
      {!!problem && !!items && (
        <Text accessibilityRole="alert" style={styles.problem}>
          {problem}
        </Text>
      )}
      <FlatList
        ref={list as Ref<FlatList<ReactElement>>}
        data={items ?? [standIn]}
        keyExtractor={(item) => String(item.key)}
        renderItem={({ item }) => <View style={isFormer && former}>{item}</View>}
        extraData={isFormer}
        ListHeaderComponent={head}
        refreshControl={<RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
        keyboardShouldPersistTaps="handled"
        initialNumToRender={14}
        contentContainerStyle={[styles.content, startsWithPanel && styles.panelFirst]}
      />
    </>
  );
}

/**
 * A panel whose rows are items of a PageList, so that a long one costs no more than what is seen of it. Something
 * may stand at the right of its title.
 */
export function panelItems(
  rows: ReactElement[],
  title = '',
  aside?: ReactNode,
  /** Names a panel whose rows come, go and change places: no two of their keys may be the same. */
  name = '',
  /** What the panel is about, in small letters. */
  sub = '',
): ReactElement[] {
  const heading = (
    <View key="title" style={[styles.heading, !!aside && { minHeight: 54 }]}>
      <View style={styles.titles}>
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
        {!!sub && <Hint text={sub} />}
      </View>
      {aside}
    </View>
  );
  const parts = title ? [heading, ...rows] : rows;
  return parts.map((part, nth) => (
    <View
      // Otherwise by its place: two rows of the back office may name the same order, and neither may be missing.
      key={name ? `${name} ${part.key}` : `${title} ${nth}`}
      style={[styles.part, nth === 0 ? styles.first : styles.next, nth === parts.length - 1 && styles.last]}
    >
      {part}
    </View>
  ));
}

const { borderColor, borderRadius } = panel;

const styles = StyleSheet.create({
  problem: {
    paddingHorizontal: SCREEN_X,
    paddingVertical: 9,
    ...type.tag,
    color: ROSE,
    backgroundColor: colors.dangerPale,
  },
  content: {
    ...column(LIST_WIDTH),
    padding: SCREEN_X,
    paddingBottom: FLOATING_ROOM + SCREEN_X,
  },
  panelFirst: { paddingTop: SCREEN_X - SECTION_Y },
  part: {
    paddingHorizontal: PAD,
    borderColor,
    borderLeftWidth: 1,
    borderRightWidth: 1,
    backgroundColor: colors.surface,
  },
  first: {
    marginTop: SECTION_Y,
    borderTopWidth: 1,
    borderTopLeftRadius: borderRadius,
    borderTopRightRadius: borderRadius,
  },
  next: { borderTopWidth: 1, borderTopColor: colors.borderLight },
  last: { borderBottomWidth: 1, borderBottomLeftRadius: borderRadius, borderBottomRightRadius: borderRadius },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  titles: { flex: 1, paddingVertical: 11 },
  title: { ...type.heading, color: colors.text },
});
