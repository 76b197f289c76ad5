import { Pressable, StyleSheet } from 'react-native';
import { type FeatherName, Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';

type Props = {
  icon: FeatherName;
  text: string;
  iconColor?: string;
  color?: string;
  onPress: () => void;
};

export const MenuRow = ({
  icon,
  text,
  iconColor = colors.textSecondary,
  color = colors.text,
  onPress,
}: Props) => (
  <Pressable
    accessibilityRole="menuitem"
    accessibilityLabel={text}
    onPress={onPress}
    style={({ pressed }) => [styles.row, pressed && { backgroundColor: colors.surfaceMuted }]}
  >
    <Icon name={icon} size={19} color={iconColor} />
    <Text style={[styles.text, { color }]}>{text}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 46, paddingHorizontal: 16 },
  text: { flexShrink: 1, ...type.name },
});
