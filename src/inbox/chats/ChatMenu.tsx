import { Pressable, StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, elevation, radius, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';

export type MenuItem = { icon: FeatherName; text: string; isDanger?: boolean; onPress: () => void };

type Props = { items: MenuItem[]; onClose: () => void };

/** Where the head of a chat ends. */
const HEAD = 54;

/** What can be done with the whole chat. */
export const ChatMenu = ({ items, onClose }: Props) => (
  <View style={StyleSheet.absoluteFill}>
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Close the menu"
      style={StyleSheet.absoluteFill}
      onPress={onClose}
    />
    <View accessibilityRole="menu" style={[styles.card, { top: useInsets().top + HEAD }]}>
      {items.map(({ icon, text, isDanger, onPress }) => {
        const color = isDanger ? colors.danger : colors.text;
        return (
          <Pressable
            key={text}
            accessibilityRole="menuitem"
            accessibilityLabel={text}
            onPress={() => {
              onClose();
              onPress();
            }}
            style={({ pressed }) => [styles.item, pressed && { backgroundColor: colors.surfaceMuted }]}
          >
            <Icon name={icon} size={17} color={isDanger ? colors.danger : colors.textSecondary} />
            <Text style={[styles.text, { color }]}>{text}</Text>
          </Pressable>
        );
      })}
    </View>
  </View>
);

const styles = StyleSheet.create({
  card: {
    ...elevation.md,
    position: 'absolute',
    right: 10,
    minWidth: 230,
    maxWidth: '86%',
    paddingVertical: 6,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  item: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 46, paddingHorizontal: 16 },
  text: { flexShrink: 1, ...type.name },
});
