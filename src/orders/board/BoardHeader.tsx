import { Pressable, StyleSheet, View } from 'react-native';
import { CountBadge } from '../../foundation/kit/CountBadge';
import { Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { BLINK } from '../../foundation/look/motion';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { haptics } from '../../platform/haptics';
import type { Navigate } from '../../pages/pages';
import { UserAvatarBtn } from '../../pages/UserAvatarBtn';
import { AnimatedView } from '../../platform/AnimatedView';
import type { BoardCounts } from './boardRules';

type Props = {
  /** Null until the orders have loaded. */
  counts: BoardCounts | null;
  rush: boolean;
  /** Whether the shop's own riders deliver in time slots only. */
  slotsOnly: boolean;
  /** The search text; null while the search field is closed. */
  search: string | null;
  onSearch: (text: string | null) => void;
  onOpenSwitches: () => void;
  onTestRing: () => void;
  onNavigate: Navigate;
};

export function BoardHeader({ search, onSearch, ...title }: Props) {
  const insets = useInsets();
  return (
    <View style={[styles.bar, { paddingTop: insets.top, minHeight: 56 + insets.top }]}>
      {search === null ? (
        <Title {...title} onSearch={() => onSearch('')} />
      ) : (
        <>
          <View style={styles.search}>
            <SearchInput
              autoFocus
              value={search}
              onChange={onSearch}
              placeholder="Search order #, customer, mobile, address..."
            />
          </View>
          <Pressable accessibilityRole="button" hitSlop={8} onPress={() => onSearch(null)}>
            <Text style={styles.cancel}>Cancel</Text>
          </Pressable>
        </>
      )}
    </View>
  );
}

const AMBER = { color: colors.warningStrong, background: colors.warningGround };
const PLAIN = { color: colors.textSecondary, background: colors.surfaceMuted };

type TitleProps = Omit<Props, 'search' | 'onSearch'> & { onSearch: () => void };

function Title({ counts, rush, slotsOnly, onSearch, onOpenSwitches, onTestRing, onNavigate }: TitleProps) {
  const pending = counts?.pending ?? 0;
  const look = rush || slotsOnly ? AMBER : PLAIN;
  const label = rush ? 'RUSH' : slotsOnly ? 'Slots' : 'Rush';
  return (
    <>
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={1} accessibilityRole="header" numberOfLines={1} style={styles.title}>
          Live Orders
        </Text>
        {counts && (
          <View style={styles.live}>
            <View style={styles.dot} />
            <TightText style={styles.liveText}>{counts.active} active</TightText>
          </View>
        )}
      </View>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Rush & Overload Controls"
        hitSlop={4}
        onPress={() => {
          haptics.light();
          onOpenSwitches();
        }}
        style={[styles.rush, { backgroundColor: look.background }]}
      >
        <Icon name={label === 'Slots' ? 'calendar' : 'zap'} size={15} color={look.color} />
        <Text maxFontSizeMultiplier={1} style={[styles.rushText, { color: look.color }]}>
          {label}
        </Text>
        {rush && <AnimatedView style={[styles.dot, styles.amberDot, BLINK]} />}
      </Pressable>
      <IconButton
        icon="search"
        label="Search Orders"
        onPress={() => {
          haptics.light();
          onSearch();
        }}
      />
      <View>
        <IconButton
          icon="bell"
          label="Test Ring Alarm"
          color={pending ? colors.white : undefined}
          background={pending ? colors.danger : undefined}
          onPress={onTestRing}
        />
        {pending > 0 && <CountBadge count={pending} color={colors.dangerStrong} />}
      </View>
      <UserAvatarBtn size={30} onNavigate={onNavigate} />
    </>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: SCREEN_X,
    backgroundColor: colors.surface,
  },
  search: { flex: 1 },
  cancel: { ...type.name, color: colors.primary },
  words: { flex: 1 },
  title: { ...type.title, color: colors.text },
  live: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: colors.coGreen },
  amberDot: { backgroundColor: colors.amber },
  liveText: { ...type.tag, color: colors.textMuted },
  rush: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 38,
    paddingHorizontal: 11,
    borderRadius: 19,
  },
  rushText: type.button,
});
