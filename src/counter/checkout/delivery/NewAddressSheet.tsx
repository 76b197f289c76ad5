/*
 * Collects a new address, saves it to the back office and then puts the saved record into the
 * current order. The typed form lives in the checkout state, while the error, the busy flag and
 * the map's visibility are local to the sheet. Saving runs in a fixed order: check the input, send
 * it, dispatch the address that came back, then call onSaved. A pin picked on the map goes into
 * the form; without one, the confirmed pin of the order is used.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { SHOP_POSITION } from '../../../foundation/config';
import { BottomSheet } from '../../../foundation/kit/BottomSheet';
import { Field } from '../../../foundation/kit/Field';
import { Icon } from '../../../foundation/kit/Icon';
import { InlineError } from '../../../foundation/kit/InlineError';
import { SheetButtons } from '../../../foundation/kit/SheetButtons';
import { SheetHeader } from '../../../foundation/kit/SheetHeader';
import { SideBySide } from '../../../foundation/kit/SideBySide';
import { Text } from '../../../foundation/kit/Text';
import { lastTenDigits } from '../../../foundation/texts/mobile';
import { readPinCode, valueOr } from '../../../foundation/texts/typedInput';
import { colors, radius, SCREEN_X } from '../../../foundation/look/tokens';
import { assumedTown } from '../../../places/pincode';
import { AddressPinModal } from '../../../places/AddressPinModal';
import { saveCustomerAddress } from '../../../places/placesClient';
import { haptics } from '../../../platform/haptics';
import { checkoutBuyer, checkoutCustomerName, hasBackOfficeId } from '../checkoutState';
import { checkoutStyles } from '../checkoutStyles';
import type { Checkout } from '../useCheckout';
import { confirmedPin, type NewAddress } from './placeEntries';
import { deliveryPinOfAddress } from './useAddressBook';

type Props = {
  visible: boolean;
  checkout: Checkout;
  /**
   * Called after the saved address has been dispatched. The sheet does not call onClose on
   * success, so the parent has to hide it here.
   */
  onSaved: () => void;
  onClose: () => void;
};

/**
 * The chosen type is sent as address_type and also becomes the tag of the order's pin.
 */
const TYPES = [
  { type: 'Home', icon: 'home' },
  { type: 'Work', icon: 'briefcase' },
  { type: 'Shop', icon: 'shopping-bag' },
  { type: 'Other', icon: 'map-pin' },
] as const;

/**
 * Trims each part and drops the blank ones, so no stray commas appear: " B-402 ", "" and "Station
 * Road" give "B-402, Station Road". An empty result means that nothing was filled in, which the
 * save check relies on.
 */
const joinParts = (parts: string[]): string =>
  parts
    .map((part) => part.trim())
    .filter(Boolean)
    .join(', ');

/** Adds an address to the customer's address book and selects it for this order. */
export function NewAddressSheet({ visible, checkout, onSaved, onClose }: Props) {
  const { state, dispatch } = checkout;
  const { newAddress: form } = state;
  const [error, setError] = useState('');
  const [isSaving, setSaving] = useState(false);
  const [isMapOpen, setMapOpen] = useState(false);
  // Takes just the fields that changed. The form is not local state, so closing the sheet does not
  // by itself discard what was typed.
  const change = (entry: Partial<NewAddress>): void => dispatch({ type: 'newAddressTyped', change: entry });
  const name = checkoutCustomerName(state);
  // A pin set in this form wins over the order's confirmed pin. The same value feeds the label,
  // the map's starting point and the saved coordinates, so what the user sees is what gets sent.
  const pin = form.pin ?? confirmedPin(state);
  const close = (): void => {
    setError('');
    // A save in progress keeps the sheet open, so its outcome can still be shown. The error is
    // cleared first, since it would otherwise still be there when the sheet opens again.
    if (!isSaving) onClose();
  };

  async function handleSaveNewAddress(): Promise<void> {
    // Read before the request, because the selected customer can change while the answer is
    // awaited.
    const { customer } = state;
    const phone = lastTenDigits(checkoutBuyer(state).mobile);
    const { flat, building, area, landmark } = form;
    // The pincode is not required: no check below stops the save for it, and a fallback stands in
    // when the typed text cannot be read. The town is derived from this value, since the form has
    // no field for it.
    const pincode = valueOr(readPinCode(form.pincode), '');
    const city = assumedTown(pincode);
    // The address needs an owner: either a customer with a back office id or a phone number. This
    // makes sure that at least one of them reaches the request below.
    if (!hasBackOfficeId(customer) && !phone)
      return setError('Pehle customer chuniye ya 10-digit mobile number daaliye.');
    // Landmark and pincode are left out of this check on purpose of the message: they alone do not
    // count as an address.
    if (!joinParts([flat, building, area]))
      return setError('Address ke kam se kam flat/building ya area likhiye.');
    setError('');
    setSaving(true);
    // A customer without a back office id is sent with the phone and a name only. In full_address
    // a blank landmark yields an empty part, which joinParts drops, so no lone "near" is left
    // behind.
    const answer = await saveCustomerAddress({
      customer_id: hasBackOfficeId(customer) ? customer.id : undefined,
      phone,
      customer_name: name || 'Customer',
      address_type: form.type,
      flat,
      building,
      area,
      landmark,
      city,
      pincode,
      full_address: joinParts([
        flat,
        building,
        area,
        landmark.trim() && `near ${landmark.trim()}`,
        city,
        pincode,
      ]),
      lat: pin?.lat,
      lng: pin?.lng,
      is_default: form.isDefault,
    });
    setSaving(false);
    // Success without an address is treated as a failure too, because the steps below need the
    // saved record. The form stays filled in, so the user can try again.
    if (!answer.success || !answer.address)
      return setError(answer.success ? 'Address save nahi ho paya.' : answer.error);
    haptics.success();
    const saved = answer.address;
    // Taken from the record that came back, not from the local pin, so the order uses the position
    // as it was saved. Without a usable position, the falsy value is passed on instead of a pin.
    const point = deliveryPinOfAddress(saved);
    dispatch({
      type: 'newAddressSaved',
      address: saved.address,
      pin: point && { ...point, tag: form.type },
      wantedFor: customer,
    });
    onSaved();
  }

  // Builds the value and onChange pair that the four plain text fields spread into their props.
  // Pincode is wired separately because it also needs a reader.
  const text = (field: 'flat' | 'building' | 'area' | 'landmark') => ({
    value: form[field],
    onChange: (value: string) => change({ [field]: value }),
  });
  return (
    <BottomSheet visible={visible} onClose={close}>
      <SheetHeader
        title="+ Naya Delivery Address"
        subtitle={name ? `Customer: ${name}` : 'Customer Address Book'}
        onClose={close}
      />
      <ScrollView
        style={{ flexShrink: 1, flexGrow: 0 }}
        contentContainerStyle={styles.form}
        keyboardShouldPersistTaps="handled"
      >
        <Text style={checkoutStyles.label}>Address Type</Text>
        <View accessibilityRole="radiogroup" style={checkoutStyles.wrap}>
          {TYPES.map(({ type, icon }) => {
            // Exactly the option equal to form.type is marked, so the choice has a single source
            // and the chips hold no state.
            const on = form.type === type;
            return (
              <Pressable
                key={type}
                accessibilityRole="radio"
                aria-checked={on}
                onPress={() => change({ type })}
                style={[checkoutStyles.chip, styles.type, on && checkoutStyles.chipOn]}
              >
                <Icon name={icon} size={15} color={on ? colors.coGreenStrong : colors.coMuted} />
                <Text style={[checkoutStyles.chipText, on && checkoutStyles.chipTextOn]}>{type}</Text>
              </Pressable>
            );
          })}
        </View>
        <SideBySide>
          <Field label="Flat / House / Unit" placeholder="e.g. B-402" {...text('flat')} />
          <Field label="Building / Society" placeholder="e.g. Sai Residency" {...text('building')} />
        </SideBySide>
        <SideBySide>
          <Field label="Area / Locality" placeholder="e.g. Station Road" {...text('area')} />
          <Field
            label="Pincode"
            value={form.pincode}
            reads={readPinCode}
            onChange={(value) => change({ pincode: value })}
            placeholder="6 digits"
          />
        </SideBySide>
        <Field label="Landmark (Optional)" placeholder="e.g. Ganesh Mandir" {...text('landmark')} />
        <View style={styles.pin}>
          <View style={{ flex: 1, gap: 2 }}>
            <Text style={checkoutStyles.heading}>GPS Location Pin</Text>
            <Text style={checkoutStyles.label}>
              {pin
                ? `📍 ${form.pin ? 'Pin set' : 'Using current pin'} (${pin.lat.toFixed(4)}, ${pin.lng.toFixed(4)})`
                : '⚠️ Pin nahi laga — rider ke liye pin set karein'}
            </Text>
          </View>
          <Pressable accessibilityRole="button" onPress={() => setMapOpen(true)} style={checkoutStyles.chip}>
            <Text style={[checkoutStyles.chipText, checkoutStyles.chipTextOn]}>
              {pin ? 'Change' : 'Pin on map'}
            </Text>
          </Pressable>
        </View>
        <Pressable
          accessibilityRole="checkbox"
          aria-checked={form.isDefault}
          onPress={() => change({ isDefault: !form.isDefault })}
          style={[checkoutStyles.row, { minHeight: 44 }]}
        >
          <Icon
            name={form.isDefault ? 'check-square' : 'square'}
            size={20}
            color={form.isDefault ? colors.coGreenStrong : colors.textFaint}
          />
          <Text style={[checkoutStyles.note, { flex: 1 }]}>
            Default address banayein (Customer profile pe set hoga)
          </Text>
        </Pressable>
      </ScrollView>
      <InlineError text={error} style={styles.error} />
      <SheetButtons
        submitLabel="Save & Select"
        busy={isSaving}
        onCancel={close}
        onSubmit={() => void handleSaveNewAddress()}
      />
      <AddressPinModal
        visible={isMapOpen}
        title="Naye address ka pin chuniye"
        initial={pin ?? SHOP_POSITION}
        hasExplicitGps={pin !== null}
        initialQuery={joinParts([form.flat, form.building, form.area])}
        onClose={() => setMapOpen(false)}
        onPick={(lat, lng) => {
          // The pin goes into the form first and the map then closes. It does not touch the
          // order's own pin until the address is saved.
          change({ pin: { lat, lng } });
          setMapOpen(false);
        }}
      />
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  form: { gap: 12, paddingHorizontal: SCREEN_X, paddingVertical: 14 },
  type: { flexGrow: 1, flexDirection: 'row', gap: 6, minHeight: 44, paddingHorizontal: 6 },
  pin: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: radius.sm,
    backgroundColor: colors.coBg,
  },
  error: {
    paddingHorizontal: SCREEN_X,
    paddingBottom: 6,
  },
});
