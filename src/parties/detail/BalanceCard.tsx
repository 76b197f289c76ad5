import { StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { FitText } from '../../foundation/kit/FitText';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { dateLabel } from '../../foundation/texts/time';
import { colors, type } from '../../foundation/look/tokens';
import { LONG_BALANCE_CAPTIONS, partyBalanceText } from '../balance';
import type { Party } from '../partyRecords';

/** A party's balance, and how much they have bought or sold. */
export function BalanceCard({ party }: { party: Party }) {
  const { amount, caption, tone } = partyBalanceText(party);
  const { partyType, orderCount, totalSpent, promiseDate } = party;
  return (
    <View style={[panel, styles.card]}>
      <View style={styles.balance}>
        <Text style={styles.caption}>{LONG_BALANCE_CAPTIONS[caption] ?? caption}</Text>
        <FitText
          text={amount}
          size={26}
          style={[styles.amount, { color: tone === colors.textMuted ? colors.text : tone }]}
        />
      </View>
      <View style={styles.facts}>
        <Text style={styles.fact}>
          {orderCount} {partyType === 'customer' ? 'orders' : 'purchases'}
        </Text>
        <Text style={styles.fact}>{rupees(totalSpent)} spent</Text>
        {!!promiseDate && (
          <Text style={[styles.fact, styles.promise]}>Promised {dateLabel(promiseDate)}</Text>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14 },
  balance: { flex: 1, gap: 2 },
  caption: { ...type.tag, color: colors.textMuted },
  amount: type.strongFigure,
  facts: { alignItems: 'flex-end', gap: 2 },
  fact: { ...type.label, color: colors.textSecondary },
  promise: { ...type.tag, color: colors.warningStrong },
});
