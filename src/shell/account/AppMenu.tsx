import { Pressable, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { PAD, panel } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { responsiveImageSize } from '../../foundation/look/tablet';
import { colors, radius, spacing, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import type { AccountMenuItem, MenuSection } from '../accountMenu';
import { type Navigate, PAGE_BY_KEY, type PageKey } from '../../pages/pages';

type Props = {
  sections: MenuSection[];
  /** The pages that are bottom tabs. A dot marks their tiles. */
  tabs: PageKey[];
  onNavigate: Navigate;
  onSetPin: () => void;
};

/** The pages that the person may open, by section. */
export function AppMenu({ sections, tabs, onNavigate, onSetPin }: Props) {
  // A quarter of a smaller screen is too narrow for "Subscriptions".
  const width = useWindowDimensions().width < 350 ? '33.3%' : '25%';
  if (sections.length === 0) {
    return (
      <EmptyState
        icon="search"
        title="No menu options found"
        text={'Try a different search term like "salary" or "bills"'}
      />
    );
  }
  return sections.map(({ title, items }) => (
    <View key={title} style={styles.section}>
      <Text accessibilityRole="header" style={styles.heading}>
        {title}
      </Text>
      <View style={[panel, styles.card]}>
        {items.map((item) => (
          <Tile
            key={item.title}
            item={item}
            width={width}
            isTab={!item.isTwin && tabs.some((tab) => tab === item.targetPage)}
            onPress={() => (item.targetPage ? onNavigate(item.targetPage) : onSetPin())}
          />
        ))}
      </View>
    </View>
  ));
}

type TileProps = { item: AccountMenuItem; width: ViewStyle['width']; isTab: boolean; onPress: () => void };

function Tile({ item, width, isTab, onPress }: TileProps) {
  const page = item.targetPage && PAGE_BY_KEY[item.targetPage];
  const tint = page?.accent ?? colors.primary;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${item.title}. ${item.subtitle}`}
      onPress={() => {
        haptics.medium();
        onPress();
      }}
      style={({ pressed }) => [styles.tile, { width }, pressed && { opacity: 0.6 }]}
    >
      <View style={[styles.icon, { backgroundColor: `${tint}17` }]}>
        <Icon
          name={item.icon ?? page?.icon ?? 'grid'}
          set={item.icon ? 'feather' : page?.iconSet}
          size={responsiveImageSize(20)}
          color={tint}
        />
        {isTab && <View style={styles.dot} />}
      </View>
      <TightText numberOfLines={2} style={styles.title}>
        {item.title}
      </TightText>
    </Pressable>
  );
}

const DISC = responsiveImageSize(46);

const styles = StyleSheet.create({
  section: { gap: spacing.sm },
  heading: { paddingLeft: 2, ...type.button, color: colors.textSecondary },
  card: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 12, paddingVertical: PAD, paddingHorizontal: 4 },
  tile: { alignItems: 'center', gap: 6, paddingHorizontal: 1 },
  icon: {
    width: DISC,
    height: DISC,
    borderRadius: radius.sm,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: {
    position: 'absolute',
    top: -3,
    right: -3,
    width: 11,
    height: 11,
    borderRadius: 6,
    borderWidth: 2,
    borderColor: colors.surface,
    backgroundColor: colors.coGreen,
  },
  title: {
    textAlign: 'center',
    ...type.mark,
    lineHeight: 14,
    color: colors.text,
  },
});
