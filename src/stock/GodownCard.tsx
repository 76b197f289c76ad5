import { Pressable, StyleSheet, View } from 'react-native';
import { panel } from '../foundation/look/formStyles';
import { FitText } from '../foundation/kit/FitText';
import { Hint } from '../foundation/kit/Hint';
import { Icon } from '../foundation/kit/Icon';
import { IconDisc } from '../foundation/kit/IconDisc';
import { StateBadge } from '../foundation/kit/StateBadge';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import { colors, type } from '../foundation/look/tokens';
import { useWordRoom } from '../foundation/look/useWordRoom';
import type { Godown } from './godowns';

type Props = { godown: Godown; onPress: () => void };

export function GodownCard({ godown, onPress }: Props) {
  const { name, code, address, type, isShop, items, qty, value } = godown;
  const badge = isShop ? 'Shop (Primary)' : type.toUpperCase();
  const where = code ? `Code: ${code}` : address || (isShop ? 'Main retail storefront' : 'Central storage');
  const tone = isShop ? colors.successStrong : colors.primary;
  const room = useWordRoom();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}, View Stock`}
      onPress={onPress}
      style={({ pressed }) => [panel, styles.card, pressed && styles.pressed]}
    >
      <View style={styles.head}>
        <IconDisc icon={isShop ? 'storefront' : 'warehouse'} set="mci" size={48} color={tone} />
        <View style={[styles.words, room]}>
          <View style={styles.line}>
            <Text style={styles.name}>{name}</Text>
            {!!badge && <StateBadge text={badge} tone={tone} />}
          </View>
          <Text numberOfLines={2} style={styles.where}>
            {where}
          </Text>
        </View>
        <Text style={styles.view}>View Stock</Text>
        <Icon name="chevron-right" size={22} color={colors.primary} />
      </View>
      <View style={styles.figures}>
        <Figure title="Items" text={String(items)} />
        <Figure title="Stock Qty" text={`${qty.toFixed(1)} Kg`} />
        <Figure title="Est. Value" text={rupees(value)} />
      </View>
    </Pressable>
  );
}

const Figure = ({ title, text }: { title: string; text: string }) => (
  <View style={styles.figure}>
    <Hint text={title} />
    <FitText text={text} size={16} style={styles.number} />
  </View>
);

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: 12, padding: 14 },
  pressed: { backgroundColor: colors.surfaceSoft },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 12,
  },
  words: { flex: 1, gap: 1 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 2 },
  name: { ...type.title, color: colors.text },
  where: { ...type.label, color: colors.textMuted },
  view: { marginRight: -10, ...type.labelStrong, color: colors.primary },
  figures: { flexDirection: 'row', gap: 12 },
  figure: { flex: 1 },
  number: { ...type.strongFigure, color: colors.text },
});
