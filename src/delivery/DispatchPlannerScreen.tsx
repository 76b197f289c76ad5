import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../foundation/kit/EmptyState';
import { IconButton } from '../foundation/kit/IconButton';
import { colors, SCREEN_X } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';

/** Stands in for the planner of the riders' runs, which is not in this version of the app yet. */
export function DispatchPlannerScreen({ onClose }: { onClose: () => void }) {
  const { top } = useInsets();
  return (
    <View style={[styles.page, { paddingTop: top + 12 }]}>
      <View style={styles.bar}>
        <IconButton icon="arrow-left" label="Back" onPress={onClose} />
      </View>
      <EmptyState icon="truck" title="Dispatch Planner" text="This page comes with its area." />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  bar: { alignItems: 'flex-start', paddingHorizontal: SCREEN_X },
});
