import { type ReactElement, type ReactNode, type Ref, useEffect } from 'react';
import { FlatList, RefreshControl, StyleSheet, View } from 'react-native';
import { centeredColumn, MAX_LIST_WIDTH, PAD, panel, previousDataStyle } from '../look/formStyles';
import { colors, FLOATING_BUTTON_SPACE, SCREEN_X, SECTION_Y, type } from '../look/tokens';
import { useNoteLayoutShift } from './strayTaps';
import { Hint } from './Hint';
import { ROSE } from './kitColors';
import { LoadingOrFailedState } from './LoadState';
import { Text } from './Text';

/** Lets the page scroll its list. */
export type PageListHandle = { scrollToOffset: (to: { offset: number; animated?: boolean }) => void };

type Props = {
  list?: Ref<PageListHandle>;
  /** Why there is no data, or why it may be old. It stays visible while the list scrolls. */
  problem?: string;
  /** The text shown while the first data is loading. */
  loading?: string;
  /** Shown above the first item, and scrolls with it. */
  head?: ReactElement;
  /** The first item is a panel, which has a margin of its own. */
  startsWithPanel?: boolean;
  /**
   * Cards and rows with their keys, or undefined until the data has loaded. Only those near the screen are
   * rendered.
   */
  items: ReactElement[] | undefined;
  /** The items still belong to the previous filter or selection, so they are dimmed. */
  isPreviousData?: boolean;
  refreshing: boolean;
  onRefresh: () => void;
  /** Omit it if a retry would fail in the same way. */
  onRetry?: () => unknown;
};

/** The body of a page that shows a list, with its loading and error states. */
export function PageList({
  list,
  problem,
  loading,
  head,
  startsWithPanel,
  items,
  isPreviousData = false,
  refreshing,
  onRefresh,
  onRetry,
}: Props) {
  // Rows also come and go without a tap, for example after a refresh.
  const order = items?.map(({ key }) => key).join();
  const noteChange = useNoteLayoutShift();
  useEffect(noteChange, [noteChange, order]);
  const loadState = (
    <LoadingOrFailedState key="unloaded" problem={problem} loading={loading} onRetry={onRetry} />
  );
  return (
    <>
      {!!problem && !!items && (
        <Text accessibilityRole="alert" style={styles.problem}>
          {problem}
        </Text>
      )}
      <FlatList
        ref={list as Ref<FlatList<ReactElement>>}
        data={items ?? [loadState]}
        keyExtractor={(item) => String(item.key)}
        renderItem={({ item }) => <View style={isPreviousData && previousDataStyle}>{item}</View>}
        extraData={isPreviousData}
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
 * A panel whose rows are separate items of a PageList, so that only the visible rows of a long panel are
 * rendered. `aside` is shown at the right of its title.
 */
export function panelItems(
  rows: ReactElement[],
  title = '',
  aside?: ReactNode,
  /** Must be given if the panel's rows can come, go or change places. Their keys must then be unique. */
  name = '',
  /** A subtitle in small letters. */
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
  return parts.map((part, index) => (
    <View
      // Without a name the key is the position, because the back office may send two rows about the same
      // order, and both have to show.
      key={name ? `${name} ${part.key}` : `${title} ${index}`}
      style={[
        styles.part,
        index === 0 ? styles.first : styles.next,
        index === parts.length - 1 && styles.last,
      ]}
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
    ...centeredColumn(MAX_LIST_WIDTH),
    padding: SCREEN_X,
    paddingBottom: FLOATING_BUTTON_SPACE + SCREEN_X,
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
