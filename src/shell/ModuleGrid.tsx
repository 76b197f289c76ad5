import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { TightText } from '../foundation/kit/TightText';
import { responsiveImageSize } from '../foundation/look/tablet';
import { colors, spacing, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import type { ModuleTile } from './moduleGroups';
import type { Navigate, PageKey } from '../pages/pages';

type Props = {
  tiles: readonly ModuleTile[];
  onNavigate: Navigate;
  /** The page that is open. Its tiles are marked. */
  currentPage?: PageKey;
};

/** Pages as round icons, four to a row. */
export function ModuleGrid({ tiles, onNavigate, currentPage }: Props) {
  return (
    <View style={styles.grid}>
      {tiles.map(({ key, label, icon, fa5, color, page }) => {
        const isCurrent = page === currentPage;
        return (
          <Pressable
            key={key}
            accessibilityRole="button"
            aria-selected={isCurrent}
            onPress={() => {
              haptics.selection();
              onNavigate(page);
            }}
            style={({ pressed }) => [styles.tile, pressed && { opacity: 0.7 }]}
          >
            <View style={[styles.ring, isCurrent && { borderColor: colors.text }]}>
              <View style={[styles.disc, { backgroundColor: color }]}>
                <Icon
                  name={icon}
                  set={fa5 ? 'fa5' : 'feather'}
                  size={responsiveImageSize(19)}
                  color={colors.white}
                />
              </View>
              {isCurrent && (
                <View style={styles.check}>
                  <Icon name="check" size={10} color={colors.white} />
                </View>
              )}
            </View>
            <TightText numberOfLines={1} style={styles.label}>
              {label}
            </TightText>
          </Pressable>
        );
      })}
    </View>
  );
}

const DISC = responsiveImageSize(46);

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: spacing.md },
  tile: { width: '25%', alignItems: 'center', gap: 4 },
  ring: { padding: 2, borderWidth: 2, borderRadius: DISC, borderColor: 'transparent' },
  disc: { width: DISC, height: DISC, borderRadius: DISC / 2, alignItems: 'center', justifyContent: 'center' },
  check: {
    position: 'absolute',
    right: -1,
    bottom: -1,
    width: 18,
    height: 18,
    borderRadius: 9,
    borderWidth: 2,
    borderColor: colors.surface,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.text,
  },
  label: { maxWidth: '100%', ...type.badge, color: colors.textSecondary },
});
