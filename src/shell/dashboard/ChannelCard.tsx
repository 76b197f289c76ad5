import { StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Press } from './Press';

type Props = { title: string; line: string; icon: FeatherName; tone: string; onPress: () => void };

/** A channel through which customers reach the shop, and how busy it is. */
export function ChannelCard({ title, line, icon, tone, onPress }: Props) {
  return (
    <Press onPress={onPress} style={styles.card}>
      <Icon name={icon} size={18} color={tone} />
      <View style={styles.words}>
        <TightText style={styles.title}>{title}</TightText>
        <Text style={styles.line}>{line}</Text>
      </View>
    </Press>
  );
}

const styles = StyleSheet.create({
  card: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 58,
    padding: 10,
    borderRadius: radius.field,
    backgroundColor: colors.surfaceSoft,
  },
  words: { flex: 1, gap: 2 },
  title: { ...type.labelStrong, color: colors.text },
  line: { ...type.label, color: colors.textMuted },
});
