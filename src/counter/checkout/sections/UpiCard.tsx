import { StyleSheet, View, type ViewInstance } from 'react-native';
import { FALLBACK_UPI_ID, SHOP_NAME } from '../../../foundation/config';
import { Panel } from '../../../foundation/kit/Panel';
import { useFirstPlace } from '../../../foundation/kit/reveal';
import { Text } from '../../../foundation/kit/Text';
import { rupees } from '../../../foundation/texts/amounts';
import type { CatalogBank } from '../../../foundation/records/catalogRecords';
import { colors, radius, type } from '../../../foundation/look/tokens';
import { upiBank } from '../checkoutMoney';
import { checkoutStyles } from '../checkoutStyles';
import { MoneyInput } from '../MoneyInput';
import { NoQr, noUpiText, QrPicture } from '../QrPicture';
import { UpiIdChip } from '../UpiIdChip';
import { buildUpiUri } from '../upiLink';
import type { Checkout } from '../useCheckout';
import { BankChips } from './BankChips';

type Props = {
  checkout: Checkout;
  banks: CatalogBank[];
  /** The code has got its place, for the page to bring it into sight. */
  onQrShown: (qr: ViewInstance) => void;
};

/** A QR code with the exact amount, turned towards the customer. */
export function UpiCard({ checkout, banks, onQrShown }: Props) {
  const { state, dispatch, money } = checkout;
  const bank = upiBank(banks, state.bankId);
  const amount = money.collected || money.toCollect;
  return (
    <Panel>
      <View style={checkoutStyles.spread}>
        <Text accessibilityRole="header" style={checkoutStyles.heading}>
          UPI Scan & Pay
        </Text>
        <View style={styles.live}>
          <View style={styles.liveDot} />
          <Text style={styles.liveText}>LIVE QR</Text>
        </View>
      </View>
      <Text style={checkoutStyles.label}>Dynamic QR with prefilled amount for customer</Text>
      <Text style={[checkoutStyles.label, styles.label]}>UPI Received Amount</Text>
      <MoneyInput
        label="UPI Received Amount"
        value={state.received}
        onChange={(amount) => dispatch({ type: 'receivedTyped', amount })}
        placeholder={String(Math.round(money.toCollect))}
      />
      {banks.length > 0 && (
        <>
          <Text style={[checkoutStyles.label, styles.label]}>Select Bank / UPI Account</Text>
          <BankChips checkout={checkout} banks={banks} />
        </>
      )}
      <QrBox hasBank={banks.length > 0} upiId={bank?.upi_id ?? ''} amount={amount} onShown={onQrShown} />
    </Panel>
  );
}

type QrBoxProps = { hasBank: boolean; upiId: string; amount: number; onShown: (box: ViewInstance) => void };

function QrBox({ hasBank, upiId, amount, onShown }: QrBoxProps) {
  const place = useFirstPlace(onShown);
  const payee = upiId || FALLBACK_UPI_ID;
  const link = buildUpiUri(payee, SHOP_NAME, amount);
  return (
    <View {...place} style={styles.qrBox}>
      <Text style={styles.merchant}>{SHOP_NAME}</Text>
      {upiId !== '' && <UpiIdChip key={upiId} upiId={upiId} />}
      <View style={styles.frame}>
        {/* Without the key the code of the amount before would stand here until the new one has come. */}
        {payee ? (
          <QrPicture
            key={link}
            link={link}
            size={170}
            pixels={380}
            label={`QR code to pay ${rupees(amount)}`}
          />
        ) : (
          <NoQr size={170} text={noUpiText(hasBank)} />
        )}
      </View>
      <Text style={styles.scan}>SCAN TO PAY</Text>
      <Text style={styles.amount}>{rupees(amount)}</Text>
      <View style={[checkoutStyles.wrap, { justifyContent: 'center' }]}>
        {['Google Pay', 'PhonePe', 'Paytm', 'BHIM'].map((app) => (
          <Text key={app} style={styles.app}>
            {app}
          </Text>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  label: { marginTop: 14, marginBottom: 6 },
  live: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 9,
    paddingVertical: 5,
    borderRadius: radius.field,
    backgroundColor: colors.successGround,
  },
  liveDot: { width: 6, height: 6, borderRadius: 3, backgroundColor: colors.go },
  liveText: { ...type.badge, color: colors.go },
  qrBox: {
    alignItems: 'center',
    gap: 8,
    marginTop: 16,
    padding: 16,
    borderRadius: radius.md,
    backgroundColor: colors.coGreenSoft,
  },
  merchant: { ...type.name, color: colors.coInk, textAlign: 'center' },
  frame: { padding: 10, borderRadius: radius.sm, backgroundColor: colors.surface },
  scan: { ...type.badge, letterSpacing: 1.4, color: colors.coGreenStrong },
  amount: { marginTop: -6, ...type.figureFar, color: colors.coInk },
  app: {
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.surface,
    ...type.badge,
    color: colors.coMuted,
  },
});
