import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { FigureRow } from '../foundation/kit/FigureRow';
import { panel } from '../foundation/look/formStyles';
import { Hint } from '../foundation/kit/Hint';
import { ROSE } from '../foundation/kit/kitColors';
import { Monogram } from '../foundation/kit/Monogram';
import { Text } from '../foundation/kit/Text';
import { formatIndianNumber } from '../foundation/texts/numbers';
import { colors, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import { initialsOf } from '../parties/partyRows';
import type { GiftId, GiftPage } from './giftClient';
import { percentOf } from './giftTexts';

type Props = { gift: GiftPage; onOpen: (id: GiftId) => void };

/** One gift page in the list, with how many people it has reached. */
export const GiftCard = memo(function GiftCard({ gift, onOpen }: Props) {
  const { id, buyer, company, boxes, live, opens, visitors, readers, thanks, lastOpenAt, code } = gift;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${buyer}, ${live ? 'Active' : 'Off'}`}
      onPress={() => {
        haptics.selection();
        onOpen(id);
      }}
      style={({ pressed }) => [panel, styles.card, pressed && styles.pressed]}
    >
      <View style={styles.head}>
        <Monogram soft letters={initialsOf(buyer, 1)} size={42} color={ROSE} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.buyer}>
            {buyer}
          </Text>
          <View style={styles.line}>
            <Text numberOfLines={1} style={[styles.small, styles.company]}>
              {company || '—'}
            </Text>
            <Text style={[styles.small, styles.boxes]}> · {formatIndianNumber(boxes)} boxes</Text>
          </View>
        </View>
        <Text style={[styles.status, { color: live ? colors.success : colors.textFaint }]}>
          {live ? 'Active' : 'Off'}
        </Text>
      </View>
      <FigureRow
        items={[
          { label: 'Opens', value: formatIndianNumber(opens) },
          { label: 'People', value: formatIndianNumber(visitors) },
          { label: 'Read', value: `${percentOf(readers, visitors)}%` },
          { label: 'Thanks', value: formatIndianNumber(thanks) },
        ]}
      />
      <Hint text={`${lastOpenAt ? `Last opened ${lastOpenAt.slice(0, 16)}` : 'Not opened yet'} · ${code}`} />
    </Pressable>
  );
});

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: 10, padding: 14 },
  pressed: { backgroundColor: colors.surfaceSoft },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 1 },
  buyer: { ...type.heading, color: colors.text },
  line: { flexDirection: 'row' },
  // A long company name is cut off, but never the number of boxes.
  company: { flexShrink: 1 },
  boxes: { flexShrink: 0 },
  small: { ...type.label, color: colors.textMuted },
  status: type.tag,
});
