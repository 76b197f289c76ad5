import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, evenDigits, fonts, spacing } from '../../foundation/tokens';
import { Press } from './Press';

type Props = {
  title: string;
  sub: string;
  right: string;
  tone?: string;
  isLast: boolean;
  onPress: () => void;
};

/** One line of a short list. */
export function HomeRow({ title, sub, right, tone = colors.text, isLast, onPress }: Props) {
  return (
    <Press onPress={onPress} style={[styles.row, !isLast && styles.divided]}>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={1} style={styles.sub}>
          {sub}
        </Text>
      </View>
      <Text style={[styles.right, { color: tone }]}>{right}</Text>
      <Icon name="chevron-right" size={16} color={colors.textFaint} />
    </Press>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm, minHeight: 52, paddingVertical: 8 },
  divided: { borderBottomWidth: 1, borderColor: colors.borderLight },
  words: { flex: 1, gap: 2 },
  title: { fontFamily: fonts.bodySemi, fontSize: 14, color: colors.text },
  sub: { fontFamily: fonts.bodyMedium, fontSize: 12, color: colors.textMuted },
  right: { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 14 },
});
