import { StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

/** One line with an icon, about a website visitor. */
export const Fact = ({ icon, text, color }: { icon: FeatherName; text: string; color?: string }) => (
  <View style={styles.line}>
    <Icon name={icon} size={14} color={color ?? colors.textMuted} />
    <Text numberOfLines={1} style={[styles.text, !!color && { color }]}>
      {text}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, maxWidth: '100%' },
  text: { flexShrink: 1, ...type.textSmall, color: colors.textSecondary },
});
