import { useEffect, useEffectEvent, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../../foundation/kit/Icon';
import { Text } from '../../../foundation/kit/Text';
import { colors, radius, type } from '../../../foundation/look/tokens';
import type { CustomerAddress } from '../../../places/placesClient';
import { haptics } from '../../../platform/haptics';
import { checkoutCustomerName } from '../checkoutState';
import { checkoutStyles } from '../checkoutStyles';
import type { Checkout } from '../useCheckout';
import { AddressListSheet } from './AddressListSheet';
import { NewAddressSheet } from './NewAddressSheet';
import { addressSourceLabel, deliveryPinOfAddress, useAddressBook } from './useAddressBook';

const VISIBLE_ADDRESSES = 3;
const MAX_LENGTH = 24;

const shortened = (address: string): string =>
  address.length > MAX_LENGTH ? `${address.slice(0, MAX_LENGTH)}…` : address;

/**
 * The customer's address book: the first few addresses as buttons, a sheet with all addresses, and a sheet for
 * a new address.
 */
export function SavedAddresses({ checkout }: { checkout: Checkout }) {
  const { state, dispatch } = checkout;
  const { addresses, noteSaved } = useAddressBook(state);
  const [sheet, setSheet] = useState<'list' | 'new' | null>(null);
  const close = (): void => setSheet(null);
  const isInUse = ({ address }: CustomerAddress): boolean => address.trim() === state.address.trim();
  const choose = (saved: CustomerAddress): void => {
    haptics.light();
    dispatch({ type: 'addressChosen', address: saved.address, pin: deliveryPinOfAddress(saved) });
    close();
  };
  /** The customer's record may only have the address. It is then filled in without the position that is saved with it. */
  const setSavedPin = useEffectEvent((loaded: CustomerAddress[]) => {
    const isSearching = state.search && !state.placeFault;
    const pin =
      state.pin || isSearching ? null : loaded.filter(isInUse).map(deliveryPinOfAddress).find(Boolean);
    if (pin) dispatch({ type: 'addressChosen', address: state.address, pin });
  });
  useEffect(() => setSavedPin(addresses), [addresses]);
  const more = addresses.length - VISIBLE_ADDRESSES;
  return (
    <View style={styles.book}>
      <View style={[styles.doors, !addresses.length && styles.alone]}>
        {addresses.length > 0 && (
          <Pressable accessibilityRole="button" onPress={() => setSheet('list')} style={styles.all}>
            <Icon name="bookmark" size={15} color={colors.coGreenStrong} />
            <Text numberOfLines={1} style={styles.allText}>
              Saved Addresses ({addresses.length})
            </Text>
            <Icon name="chevron-down" size={16} color={colors.coGreenStrong} />
          </Pressable>
        )}
        <Pressable accessibilityRole="button" onPress={() => setSheet('new')} style={styles.add}>
          <Text numberOfLines={1} style={styles.allText}>
            + Naya Address
          </Text>
        </Pressable>
      </View>
      {addresses.length > 0 && (
        <View style={checkoutStyles.wrap}>
          {addresses.slice(0, VISIBLE_ADDRESSES).map((saved) => {
            const on = isInUse(saved);
            const hasPin = deliveryPinOfAddress(saved) !== null;
            return (
              <Pressable
                key={saved.id}
                accessibilityRole="button"
                aria-selected={on}
                onPress={() => choose(saved)}
                style={[checkoutStyles.chip, styles.chip, on && checkoutStyles.chipOn]}
              >
                <Icon name={hasPin ? 'map-pin' : 'home'} size={14} color={colors.coMuted} />
                <Text numberOfLines={1} style={[checkoutStyles.chipText, styles.chipText]}>
                  [{addressSourceLabel(saved)}] {shortened(saved.address)}
                </Text>
                {hasPin && <Text style={styles.gps}>GPS</Text>}
              </Pressable>
            );
          })}
          {more > 0 && (
            <Pressable
              accessibilityRole="button"
              onPress={() => setSheet('list')}
              style={checkoutStyles.chip}
            >
              <Text style={[checkoutStyles.chipText, checkoutStyles.chipTextOn]}>+{more} aur</Text>
            </Pressable>
          )}
        </View>
      )}
      <AddressListSheet
        visible={sheet === 'list'}
        name={checkoutCustomerName(state)}
        addresses={addresses}
        isInUse={isInUse}
        onChoose={choose}
        onNew={() => setSheet('new')}
        onClose={close}
      />
      <NewAddressSheet
        visible={sheet === 'new'}
        checkout={checkout}
        onSaved={() => {
          noteSaved();
          close();
        }}
        onClose={close}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  book: { gap: 8 },
  doors: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 2 },
  // Without saved addresses only the text "+ Naya Address" is left, which needs less space than buttons.
  alone: { marginVertical: -10 },
  all: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 42,
    paddingHorizontal: 7,
    borderRadius: radius.sm,
    backgroundColor: colors.coGreenSoft,
  },
  allText: { flexShrink: 1, ...type.labelStrong, color: colors.coGreenStrong },
  add: { minHeight: 42, marginLeft: 'auto', paddingHorizontal: 2, justifyContent: 'center' },
  chip: { flexDirection: 'row', gap: 6, maxWidth: '100%' },
  chipText: { flexShrink: 1, color: colors.coInk },
  gps: {
    flexShrink: 0,
    paddingHorizontal: 5,
    paddingVertical: 2,
    borderRadius: radius.xs,
    overflow: 'hidden',
    ...type.mark,
    color: colors.coGreenStrong,
    backgroundColor: colors.coGreenSoft,
  },
});
