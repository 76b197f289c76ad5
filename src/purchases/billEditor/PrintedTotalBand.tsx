import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import { checkPrintedTotal } from './billChecks';
import type { EnteredBill, PurchaseBillEntries } from './enteredBill';

type Props = { bill: EnteredBill; onEnter: (entries: PurchaseBillEntries) => void };

/** Compares the total printed on a scanned bill with the calculated one. A difference does not prevent saving. */
export function PrintedTotalBand({ bill, onEnter }: Props) {
  const check = checkPrintedTotal(bill);
  if (!check) return null;
  const { text, matches, remedy } = check;
  const color = matches ? colors.successStrong : colors.warningStrong;
  return (
    <View style={[styles.band, matches ? styles.good : styles.bad]}>
      <Icon name={matches ? 'check-circle' : 'alert-triangle'} size={16} color={color} />
      <View style={styles.words}>
        <Text style={[styles.text, { color }]}>{text}</Text>
        {remedy && (
          <Pressable accessibilityRole="button" hitSlop={8} onPress={() => onEnter(remedy.entries)}>
            <Text style={styles.link}>{remedy.text}</Text>
          </Pressable>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  band: { flexDirection: 'row', gap: 10, padding: 12, borderRadius: radius.sm },
  good: { backgroundColor: colors.successPale },
  bad: { backgroundColor: colors.warningGround },
  words: { flex: 1, gap: 6 },
  text: { ...tabularDigits, ...type.labelStrong },
  link: { ...type.button, lineHeight: 20, color: colors.primary },
});
