import { StyleSheet, View } from 'react-native';
import { IconDisc } from '../foundation/kit/IconDisc';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import { joinWithDots } from '../foundation/texts/text';
import { fmtDate } from '../foundation/texts/time';
import { colors, type } from '../foundation/look/tokens';
import { MONEY_MOVE_STYLES, type MoneyMove, type Voucher } from './cashbook';

/** One cashbook entry, shown as money in, money out or a transfer between the shop's own accounts. */
export function VoucherRow({ voucher, move }: { voucher: Voucher; move: MoneyMove }) {
  const { icon, color, sign } = MONEY_MOVE_STYLES[move.kind];
  return (
    <View style={styles.row}>
      <IconDisc icon={icon} size={34} color={color} />
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.title}>
          {move.title}
        </Text>
        <Text numberOfLines={1} style={styles.sub}>
          {/* A transfer's note may repeat the voucher type, so duplicates are dropped. */}
          {joinWithDots(...new Set([voucher.type, move.account, voucher.note]))}
        </Text>
        <Text numberOfLines={1} style={styles.meta}>
          {voucher.no} · {fmtDate(voucher.createdAt)}
        </Text>
      </View>
      <Text style={[styles.amount, { color }]}>
        {sign}
        {rupees(move.amount)}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 11 },
  texts: { flex: 1, gap: 1 },
  title: { ...type.name, color: colors.text },
  sub: { ...type.label, color: colors.textMuted },
  meta: { ...type.caption, color: colors.textMuted },
  amount: type.amount,
});
