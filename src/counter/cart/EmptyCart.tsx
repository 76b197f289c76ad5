import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { IconDisc } from '../../foundation/kit/IconDisc';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { checkoutStyles } from '../checkout/checkoutStyles';

/** Shown while the cart is empty, with suggestions for how to begin. */
export function EmptyCart({ onMixPress }: { onMixPress: () => void }) {
  return (
    <View style={styles.page}>
      <IconDisc icon="shopping-bag" size={76} />
      <Text style={styles.title}>Cart is empty</Text>
      <Text style={[checkoutStyles.note, { textAlign: 'center' }]}>
        Search above, scan a label, or build a Mix Sweets box.
      </Text>
      <Pressable accessibilityRole="button" onPress={onMixPress} style={[checkoutStyles.chip, styles.mix]}>
        <Icon name="candy-outline" set="mci" size={18} color={colors.primary} />
        <Text style={[checkoutStyles.chipText, { color: colors.primary }]}>Mix Sweets</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  // While somebody types on a small phone, it is higher than the room that is left, and must not cover the search above it.
  page: { flex: 1, overflow: 'hidden', alignItems: 'center', justifyContent: 'center', gap: 10, padding: 28 },
  title: { ...type.title, color: colors.text },
  mix: { flexDirection: 'row', gap: 8, minHeight: 44, paddingHorizontal: 18 },
});
