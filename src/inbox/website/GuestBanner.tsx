import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';

/** Offers to make a customer of somebody who writes from the website. */
export const GuestBanner = ({ onPress }: { onPress: () => void }) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel="Save the guest as a customer"
    onPress={onPress}
    style={({ pressed }) => [styles.banner, pressed && { opacity: 0.75 }]}
  >
    <Icon name="user-plus" size={18} color={colors.primary} />
    <View style={styles.texts}>
      <Text style={styles.title}>Guest Visitor</Text>
      <Text numberOfLines={1} style={styles.text}>
        Tap to save customer & link WhatsApp
      </Text>
    </View>
    <Text style={styles.save}>+ Save</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  texts: { flex: 1 },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 54,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 7,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.primaryPale,
  },
  title: { ...type.name, color: colors.text },
  text: { ...type.label, color: colors.textSecondary },
  save: { ...type.button, color: colors.primary },
});
