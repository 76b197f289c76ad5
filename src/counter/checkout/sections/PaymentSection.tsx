import type { ReactElement } from 'react';
import { Keyboard, Pressable, StyleSheet, View, type ViewInstance } from 'react-native';
import { Icon } from '../../../foundation/kit/Icon';
import { Panel } from '../../../foundation/kit/Panel';
import { Text } from '../../../foundation/kit/Text';
import { TightText } from '../../../foundation/kit/TightText';
import { colors, radius, type } from '../../../foundation/look/tokens';
import { haptics } from '../../../platform/haptics';
import { codBlockReason, isMethodMissing, missingMethodReason } from '../checkoutState';
import { checkoutStyles } from '../checkoutStyles';
import { currentOrderRules } from '../delivery/placeEntries';
import { isOrderType } from '../documentTypes';
import type { Checkout } from '../useCheckout';
import { COUNTER_PAYMENT_METHODS, WAYS_TO_PAY } from '../waysToPay';
import { LargeAmount } from './LargeAmount';
import { ReceivedCard } from './ReceivedCard';
import { SplitCard } from './SplitCard';
import { UpiCard } from './UpiCard';

type Props = {
  checkout: Checkout;
  methods: string[];
  /** Called when the part for the chosen method has been laid out, so that the page can scroll to it. */
  onShown: (part: ViewInstance) => void;
};

/** How the sale is paid, and what was really received. */
export function PaymentSection({ methods, ...card }: Props) {
  const { checkout } = card;
  const { state, dispatch } = checkout;
  const block = codBlockReason(state);
  const note = missingMethodReason(state) || block;
  const isPickup = state.documentType === 'pickup';
  const offered = COUNTER_PAYMENT_METHODS.filter((method) =>
    method === 'cod' ? isOrderType(state.documentType) && !block : methods.includes(method),
  );
  return (
    <>
      <Panel title="Payment Method">
        <View accessibilityRole="radiogroup" style={styles.tiles}>
          {offered.map((method) => {
            const { tile, icon, iconSet } = WAYS_TO_PAY[method];
            const on = state.method === method && !isMethodMissing(state);
            const color = on ? colors.coGreenStrong : colors.coMuted;
            return (
              <Pressable
                key={method}
                accessibilityRole="radio"
                aria-checked={on}
                onPress={() => {
                  haptics.light();
                  // It would cover the QR code.
                  Keyboard.dismiss();
                  dispatch({ type: 'methodChosen', method });
                }}
                style={[styles.tile, on && checkoutStyles.chipOn]}
              >
                {on && <View style={styles.dot} />}
                <Icon name={icon} set={iconSet} size={19} color={color} />
                <TightText style={[styles.tileText, { color }]}>
                  {method === 'cod' && isPickup ? 'At Pickup' : tile}
                </TightText>
              </Pressable>
            );
          })}
        </View>
        {note !== '' && <Text style={[checkoutStyles.note, { marginTop: 10 }]}>{note}</Text>}
      </Panel>
      {!isMethodMissing(state) && <MethodCard {...card} />}
      {!isMethodMissing(state) && state.method !== 'cod' && <ReceivedCard checkout={checkout} />}
    </>
  );
}

/** The return type makes the compiler demand a card for each payment method. */
function MethodCard({ checkout, onShown }: Omit<Props, 'methods'>): ReactElement {
  const { state, money } = checkout;
  switch (state.method) {
    case 'cash':
      return (
        <Panel title="Cash Payment">
          <LargeAmount label="Amount" value={money.collected} />
        </Panel>
      );
    case 'upi':
      return <UpiCard checkout={checkout} onShown={onShown} />;
    case 'split':
      return <SplitCard checkout={checkout} onShown={onShown} />;
    case 'udhaar':
      return (
        <Panel title="Udhaar (Credit)">
          <Text style={checkoutStyles.note}>
            The full bill amount will be added to this customer's udhaar account.
          </Text>
          {money.fromAdvance > 0 && <LargeAmount label="Advance se" value={money.fromAdvance} />}
          <LargeAmount
            label="Adding to Udhaar"
            value={Math.max(0, money.billTotal - money.fromAdvance - money.collected)}
            isDue
          />
        </Panel>
      );
    case 'cod':
      return <PaidLaterCard checkout={checkout} />;
  }
}

function PaidLaterCard({ checkout: { state, money } }: { checkout: Checkout }) {
  const isPickup = state.documentType === 'pickup';
  const rules = currentOrderRules(state);
  const reason = rules?.ok && !rules.allowedPayments?.includes('COD') ? rules.codBlockedReason : '';
  return (
    <Panel title={isPickup ? 'Pay at Pickup' : 'Cash on Delivery'}>
      <Text style={checkoutStyles.note}>
        {isPickup
          ? 'Abhi kuch nahi lena. Customer lene aayega tab counter pe payment hoga.'
          : 'Abhi kuch nahi lena. Rider delivery pe poora amount lega — delivery hote hi cash mein book hoga.'}
        {!!reason && `\nShop rule: ${reason}`}
      </Text>
      <LargeAmount label={isPickup ? 'Pickup pe lena' : 'Rider collect karega'} value={money.billTotal} />
    </Panel>
  );
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', gap: 4 },
  // All are equally wide, unless a name needs more room.
  tile: {
    flexGrow: 1,
    minWidth: '16%',
    paddingHorizontal: 2,
    minHeight: 66,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.coBg,
  },
  tileText: { ...type.badge, textAlign: 'center' },
  dot: {
    position: 'absolute',
    top: 7,
    right: 7,
    width: 7,
    height: 7,
    borderRadius: 4,
    backgroundColor: colors.coGreen,
  },
});
