import { Pressable, StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, radius, SCREEN_X, type } from '../foundation/look/tokens';

type Props = {
  icon: FeatherName;
  title: string;
  text: string;
  label?: string;
  /** Text at the right, in place of the arrow. */
  action?: string;
  onPress: () => void;
};

/** Tappable strip that suggests an action for a chat, such as saving a guest as a customer. */
export const ActionBanner = ({ icon, title, text, label, action, onPress }: Props) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label ?? `${title}. ${text}`}
    onPress={onPress}
    style={({ pressed }) => [styles.banner, pressed && { opacity: 0.7 }]}
  >
    <Icon name={icon} size={19} color={colors.coGreenStrong} />
    <View style={styles.texts}>
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <Text numberOfLines={1} style={styles.text}>
        {text}
      </Text>
    </View>
    {action ? (
      <Text style={styles.action}>{action}</Text>
    ) : (
      <Icon name="chevron-right" size={17} color={colors.textFaint} />
    )}
  </Pressable>
);

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 56,
    marginHorizontal: SCREEN_X,
    marginVertical: 4,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.coGreenBorder,
    backgroundColor: colors.coGreenSoft,
  },
  texts: { flex: 1 },
  title: { ...type.heading, color: colors.text },
  text: { ...type.label, color: colors.textSecondary },
  action: { ...type.heading, color: colors.coGreenStrong },
});
