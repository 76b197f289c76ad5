import { StyleSheet } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { colors, spacing, type } from '../../foundation/look/tokens';
import { Press } from './Press';

type Props = {
  title: string;
  sub: string;
  right: string;
  tone?: string;
  isLast: boolean;
  onPress: () => void;
};

/** A row in one of the short lists on the owner's home page. */
export function HomeRow({ title, sub, right, tone = colors.text, isLast, onPress }: Props) {
  return (
    <Press onPress={onPress} style={[styles.row, !isLast && styles.divided]}>
      <TitleAndSubtitle title={title} sub={sub} cut />
      <Text style={[styles.right, { color: tone }]}>{right}</Text>
      <Icon name="chevron-right" size={16} color={colors.textFaint} />
    </Press>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm, minHeight: 52, paddingVertical: 8 },
  divided: { borderBottomWidth: 1, borderColor: colors.borderLight },
  right: type.amount,
});
