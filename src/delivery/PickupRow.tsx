import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import { DISPATCH_TONE } from './pinStatus';
import { RouteMark } from './RouteMark';
import type { PickupPoint } from './runsClient';

export const pickupName = ({ name, branch }: PickupPoint): string => (branch ? `${name} · ${branch}` : name);

type Props = { pickup: PickupPoint; goesOn: boolean; onChange: () => void };

/** The place where the run starts, as the first row of the route. */
export const PickupRow = ({ pickup, goesOn, onChange }: Props) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={`Change pickup, ${pickupName(pickup)}`}
    onPress={onChange}
    style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
  >
    <RouteMark color={DISPATCH_TONE.ok} goesOn={goesOn}>
      <Icon name="home" size={14} color={colors.white} />
    </RouteMark>
    <View style={styles.texts}>
      <Text style={styles.heading}>Pickup</Text>
      <Text numberOfLines={1} style={styles.name}>
        {pickupName(pickup)}
      </Text>
      <Text numberOfLines={1} style={styles.address}>
        {pickup.address}
      </Text>
    </View>
    <Text style={styles.change}>Change</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'stretch', gap: 12 },
  texts: { flex: 1, paddingVertical: 10 },
  heading: { ...type.badge, color: colors.textMuted },
  name: { ...type.name, color: colors.text },
  address: { ...type.label, color: colors.textMuted },
  change: { alignSelf: 'center', ...type.labelStrong, color: colors.primary },
});
