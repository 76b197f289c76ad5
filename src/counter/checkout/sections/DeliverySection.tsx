import { StyleSheet, View } from 'react-native';
import { field } from '../../../foundation/look/formStyles';
import { Panel } from '../../../foundation/kit/Panel';
import { Text } from '../../../foundation/kit/Text';
import { TextInput } from '../../../foundation/kit/TextInput';
import { readWholeNumber } from '../../../foundation/texts/typedInput';
import { colors, type } from '../../../foundation/look/tokens';
import { checkoutStyles } from '../checkoutStyles';
import { currentLocationRequest } from '../checkoutState';
import { GiftFields } from '../delivery/GiftFields';
import { DeliveryRulesStrip } from '../delivery/DeliveryRulesStrip';
import { LocationRequestBox } from '../delivery/LocationRequestBox';
import { PlaceButtons } from '../delivery/PlaceButtons';
import { SavedAddresses } from '../delivery/SavedAddresses';
import { currentOrderRules, deliveryChargeText } from '../delivery/placeEntries';
import { MoneyInput } from '../MoneyInput';
import type { Checkout } from '../useCheckout';

/** Where the order goes, how it gets there and for how much. */
export function DeliverySection({ checkout }: { checkout: Checkout }) {
  const { state, dispatch } = checkout;
  const rules = currentOrderRules(state);
  return (
    <Panel title="Delivery Details" style={{ gap: 12 }}>
      {/* Not for a gift: the buyer would share their own location. */}
      {!state.gift && <LocationRequestBox checkout={checkout} />}
      <SavedAddresses checkout={checkout} />
      <TextInput
        accessibilityLabel="Delivery address"
        value={state.address}
        onChangeText={(address) => dispatch({ type: 'addressTyped', address })}
        placeholder="Flat / House / Building + Area"
        placeholderTextColor={colors.textFaint}
        multiline
        style={[field, styles.address]}
      />
      <PlaceButtons checkout={checkout} />
      <PinStatus checkout={checkout} />
      {rules && <DeliveryRulesStrip rules={rules} />}
      <GiftFields checkout={checkout} />
      <View style={styles.pair}>
        <View style={styles.half}>
          <Text style={checkoutStyles.label}>
            Delivery Charge{state.typedCharge === null && rules?.ok ? ' (auto)' : ''}
          </Text>
          <MoneyInput
            label="Delivery Charge"
            value={deliveryChargeText(state)}
            placeholder="—"
            onChange={(charge) => dispatch({ type: 'chargeTyped', charge })}
          />
        </View>
        <View style={styles.half}>
          <Text style={checkoutStyles.label}>Prep (min)</Text>
          <MoneyInput
            label="Prep (min)"
            sign=""
            value={state.prepMinutes}
            reads={readWholeNumber}
            onChange={(value) => dispatch({ type: 'typed', field: 'prepMinutes', value })}
          />
        </View>
      </View>
    </Panel>
  );
}

function PinStatus({ checkout: { state } }: { checkout: Checkout }) {
  const { pin } = state;
  return (
    <View style={checkoutStyles.row}>
      <View style={[styles.dot, { backgroundColor: pin ? colors.coGreen : colors.coDue }]} />
      <Text style={[checkoutStyles.note, { flex: 1 }]}>
        {pin
          ? `Pin set${pin.tag ? ` · ${pin.tag}` : ''} — rider ko exact jagah milegi`
          : currentLocationRequest(state)
            ? 'Pin WhatsApp se aa raha hai — order pe apne aap lagega'
            : 'Pin nahi — rider ko address dhundhna padega'}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  address: { minHeight: 72, paddingVertical: 10, ...type.text, textAlignVertical: 'top' },
  pair: { flexDirection: 'row', gap: 12 },
  half: { flex: 1, gap: 6 },
  dot: { width: 9, height: 9, borderRadius: 5 },
});
