import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { colors, fonts, SCREEN_X, spacing } from '../foundation/tokens';

/** Stands in for a page whose area is not in this version of the app yet. */
export function ComingPage({ onBack }: { onBack: () => void }) {
  const insets = useSafeAreaInsets();
  return (
    <View style={[styles.page, { paddingTop: insets.top + spacing.md }]}>
      <IconButton icon="arrow-left" label="Back" onPress={onBack} />
      <View style={styles.middle}>
        <View style={styles.disc}>
          <Icon name="package" size={30} color={colors.primary} />
        </View>
        <Text style={styles.title}>Not here yet</Text>
        <Text style={styles.text}>This page comes with its area.</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg, paddingHorizontal: SCREEN_X },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: spacing.sm },
  disc: {
    width: 72,
    height: 72,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primarySoft,
    marginBottom: spacing.sm,
  },
  title: { fontFamily: fonts.bodyBold, fontSize: 17, color: colors.text },
  text: { fontFamily: fonts.body, fontSize: 14, color: colors.textMuted },
});
