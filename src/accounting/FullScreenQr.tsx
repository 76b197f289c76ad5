import { ScrollView, StyleSheet, View } from 'react-native';
import { noUpiText, QrPicture, QrUnavailable } from '../counter/checkout/QrPicture';
import { UpiIdChip } from '../counter/checkout/UpiIdChip';
import { SHOP_NAME } from '../foundation/config';
import { useFloatingButtonSpace, useHeaderPaddingRight } from '../foundation/look/floatingButtonSpace';
import { IconButton } from '../foundation/kit/IconButton';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import { colors, fonts, radius, SCREEN_X, tabularDigits, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import type { Payee } from '../counter/checkout/payee';

type Props = {
  payee: Payee;
  /** In rupees; 0 lets the customer type the amount. */
  amount: number;
  link: string;
  hasBank: boolean;
  onChangeAmount: () => void;
  onClose: () => void;
};

const SIZE = 270;

/** The payment QR code on a white page, to be held out to the customer. */
export function FullScreenQr({ payee, amount, link, hasBank, onChangeAmount, onClose }: Props) {
  const { top } = useInsets();
  const paddingRight = useHeaderPaddingRight();
  const floatingRoom = useFloatingButtonSpace();
  const sum = amount > 0 ? rupees(amount) : 'Any Amount';
  return (
    <View style={[styles.page, { paddingTop: top + 10 }]}>
      <View style={[styles.bar, { paddingRight }]}>
        <SoftButton icon="arrow-left" text="Change Amount" onPress={onChangeAmount} />
        <IconButton icon="x" label="Close" size={40} onPress={onClose} />
      </View>
      <ScrollView contentContainerStyle={[styles.content, { paddingBottom: floatingRoom + SCREEN_X }]}>
        <Text accessibilityRole="header" style={styles.merchant}>
          {SHOP_NAME}
        </Text>
        <Text style={styles.bank}>{payee.name}</Text>
        <View style={styles.frame}>
          {payee.upiId ? (
            <QrPicture key={link} link={link} size={SIZE} pixels={600} label={`QR code to pay ${sum}`} />
          ) : (
            <QrUnavailable size={SIZE} text={noUpiText(hasBank)} />
          )}
        </View>
        {!!payee.upiId && (
          <>
            <Text style={styles.scan}>SCAN & PAY EXACT</Text>
            <Text style={styles.amount}>{sum}</Text>
            <UpiIdChip key={payee.upiId} upiId={payee.upiId} prefix="UPI ID: " />
            <Text style={styles.bank}>Google Pay · PhonePe · Paytm · BHIM</Text>
          </>
        )}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.surface },
  bar: { flexDirection: 'row', justifyContent: 'space-between', paddingLeft: SCREEN_X },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: SCREEN_X },
  merchant: { ...type.titleLarge, color: colors.text, textAlign: 'center' },
  bank: { ...type.text, color: colors.textMuted, textAlign: 'center' },
  frame: { padding: 14, borderRadius: radius.md, borderWidth: 2, borderColor: colors.border },
  scan: { ...type.tag, letterSpacing: 1.4, color: colors.coGreenStrong },
  // Large, because the customer reads it from across the counter.
  amount: {
    marginTop: -4,
    ...tabularDigits,
    fontFamily: fonts.displayBold,
    fontSize: 40,
    color: colors.text,
  },
});
