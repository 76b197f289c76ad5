import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Dialog } from '../../foundation/kit/Dialog';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, elevation, FLOATING_BUTTON_SPACE, SCREEN_X, type } from '../../foundation/look/tokens';
import type { ScanProgress } from './useBillScan';

type Props = {
  progress: ScanProgress;
  /** Whether the page is the visible one. The card must not cover another page. */
  active: boolean;
};

/** Shows the progress of a scan. The card can be made small to go on working. */
export function ScanProgressCard({ progress: { percent, step }, active }: Props) {
  const [isSmall, setSmall] = useState(false);
  const shown = Math.min(100, Math.round(percent));
  if (isSmall)
    return (
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Reading bill, ${shown}%`}
        onPress={() => setSmall(false)}
        style={styles.pill}
      >
        <ActivityIndicator size="small" color={colors.white} />
        <Text style={styles.pillText}>{`Reading bill · ${shown}%`}</Text>
      </Pressable>
    );
  return (
    <Dialog visible={active} onClose={() => setSmall(true)}>
      <View style={styles.card}>
        <ActivityIndicator size="large" color={colors.primary} />
        <Text accessibilityRole="header" style={styles.title}>
          Reading the bill…
        </Text>
        <Text accessibilityLiveRegion="polite" style={styles.step}>
          {step}
        </Text>
        <View
          accessibilityRole="progressbar"
          aria-label="Reading the bill"
          aria-valuenow={shown}
          aria-valuemin={0}
          aria-valuemax={100}
          style={styles.track}
        >
          <View style={[styles.bar, { width: `${shown}%` }]} />
        </View>
        <SoftButton
          icon="minimize-2"
          text="Keep working — it opens when ready"
          onPress={() => setSmall(true)}
        />
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  pill: {
    ...elevation.md,
    position: 'absolute',
    right: SCREEN_X,
    bottom: FLOATING_BUTTON_SPACE + 8,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    height: 46,
    paddingHorizontal: 18,
    borderRadius: 23,
    backgroundColor: colors.primary,
  },
  pillText: { ...type.button, color: colors.white },
  card: { alignItems: 'center', gap: 12, paddingHorizontal: 24, paddingTop: 32, paddingBottom: 12 },
  title: { ...type.title, color: colors.text },
  step: { ...type.text, color: colors.textMuted },
  track: {
    alignSelf: 'stretch',
    height: 8,
    marginVertical: 8,
    borderRadius: 4,
    backgroundColor: colors.surfaceMuted,
    overflow: 'hidden',
  },
  bar: { height: 8, borderRadius: 4, backgroundColor: colors.primary },
});
