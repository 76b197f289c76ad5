/*
 * Lists the addresses saved for a customer in a bottom sheet and lets the user pick one for the
 * order. The parent owns the data and the visibility: the sheet asks isInUse which card to mark,
 * and reports taps through callbacks without changing any state itself. Each card derives its
 * badges from the record through the helpers of useAddressBook, so a missing pin shows up before
 * the address is chosen.
 */
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { PANEL_BORDER } from '../../../foundation/look/formStyles';
import { BottomSheet } from '../../../foundation/kit/BottomSheet';
import { Icon } from '../../../foundation/kit/Icon';
import { SheetHeader } from '../../../foundation/kit/SheetHeader';
import { Text } from '../../../foundation/kit/Text';
import { colors, radius, SCREEN_X, tabularDigits, type } from '../../../foundation/look/tokens';
import type { CustomerAddress } from '../../../places/placesClient';
import { checkoutStyles } from '../checkoutStyles';
import { addressSourceLabel, deliveryPinOfAddress } from './useAddressBook';
import { lookupTable } from '../../../foundation/texts/lookupTable';

type Props = {
  visible: boolean;
  /** The customer's name. */
  name: string;
  /**
   * The length becomes the count in the subtitle, and each id serves as a React key, so ids must
   * be unique within the list. An empty list leaves just the button for a new address and Cancel.
   */
  addresses: CustomerAddress[];
  /**
   * Runs for each address on each render, so it has to be cheap and free of side effects.
   */
  isInUse: (saved: CustomerAddress) => boolean;
  /**
   * Gets the whole saved record, not its id. The sheet does not call onClose after a choice, so
   * the parent must hide it; the same holds for onNew.
   */
  onChoose: (saved: CustomerAddress) => void;
  onNew: () => void;
  onClose: () => void;
};

/**
 * The keys must match the labels that addressSourceLabel returns, letter for letter. A label
 * without an entry here falls back to PLAIN.
 */
const TINTS: Record<string, { color: string; backgroundColor: string }> = lookupTable({
  Home: { color: colors.primaryStrong, backgroundColor: colors.primaryGround },
  Work: { color: colors.violetStrong, backgroundColor: colors.violetGround },
  Office: { color: colors.violetStrong, backgroundColor: colors.violetGround },
});
/**
 * Also colours the "No GPS" badge, so a change here affects more than the unknown labels.
 */
const PLAIN = { color: colors.textSecondary, backgroundColor: colors.surfaceMuted };

export function AddressListSheet({ visible, name, addresses, isInUse, onChoose, onNew, onClose }: Props) {
  // The hook renders the sheet again when the window changes, so the height limit follows a
  // rotation. A window 800 high allows a sheet of 680, and a longer list scrolls inside it.
  const screen = useWindowDimensions();
  return (
    <BottomSheet
      visible={visible}
      onClose={onClose}
      slides={false}
      style={{ maxHeight: screen.height * 0.85 }}
    >
      <SheetHeader
        title="Select Delivery Address"
        subtitle={`${name ? `${name} · ` : ''}${addresses.length} saved addresses`}
        onClose={onClose}
      />
      <ScrollView style={{ flexGrow: 0 }} contentContainerStyle={styles.list}>
        <Pressable accessibilityRole="button" onPress={onNew} style={styles.add}>
          <Text style={styles.addText}>+ Naya Address Jodein</Text>
        </Pressable>
        {addresses.map((saved) => (
          <AddressCard key={saved.id} saved={saved} on={isInUse(saved)} onPress={() => onChoose(saved)} />
        ))}
      </ScrollView>
      <Pressable accessibilityRole="button" onPress={onClose} style={styles.cancel}>
        <Text style={styles.cancelText}>Cancel</Text>
      </Pressable>
    </BottomSheet>
  );
}

function AddressCard({ saved, on, onPress }: { saved: CustomerAddress; on: boolean; onPress: () => void }) {
  // One value decides both the GPS badge and the coordinates line, so the two cannot disagree.
  // Coordinates are rounded for display alone: 19.07283 reads 19.0728.
  const pin = deliveryPinOfAddress(saved);
  const source = addressSourceLabel(saved);
  return (
    <Pressable
      accessibilityRole="radio"
      aria-checked={on}
      onPress={onPress}
      style={({ pressed }) => [styles.card, on && styles.cardOn, pressed && { opacity: 0.75 }]}
    >
      <View style={styles.texts}>
        <View style={checkoutStyles.wrap}>
          <Text style={[styles.badge, TINTS[source] ?? PLAIN]}>{source}</Text>
          {saved.is_default && <Text style={[styles.badge, styles.default]}>⭐ Default</Text>}
          <Text style={[styles.badge, pin ? styles.pinned : PLAIN]}>{pin ? '📍 GPS Pinned' : 'No GPS'}</Text>
        </View>
        <Text style={styles.address}>{saved.address}</Text>
        {pin && (
          <Text style={styles.coords}>
            Coords: {pin.lat.toFixed(4)}, {pin.lng.toFixed(4)}
          </Text>
        )}
      </View>
      <View style={[styles.dot, on && styles.dotOn]}>
        {on && <Icon name="check" size={14} color={colors.white} />}
      </View>
    </Pressable>
  );
}

/**
 * A card has its border in both states and cardOn changes just colours, so choosing one does not
 * shift the layout.
 */
const styles = StyleSheet.create({
  list: { gap: 10, paddingHorizontal: SCREEN_X, paddingVertical: 12 },
  add: {
    minHeight: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.sm,
    backgroundColor: colors.coGreenSoft,
  },
  addText: { ...type.name, color: colors.coGreenStrong },
  card: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 12,
    padding: 13,
    borderWidth: 1.5,
    borderColor: PANEL_BORDER,
    borderRadius: radius.sm,
  },
  cardOn: { borderColor: colors.coGreenStrong, backgroundColor: colors.coGreenSoft },
  texts: { flex: 1, gap: 6 },
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: radius.xs,
    overflow: 'hidden',
    ...type.badge,
  },
  default: { color: colors.warningInk, backgroundColor: colors.warningGround },
  pinned: { color: colors.coGreenStrong, backgroundColor: colors.successGround },
  address: { ...type.name, color: colors.coInk },
  coords: { ...tabularDigits, ...type.label, color: colors.coMuted },
  dot: {
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: colors.textFaint,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dotOn: { borderColor: colors.coGreenStrong, backgroundColor: colors.coGreenStrong },
  cancel: { minHeight: 48, alignItems: 'center', justifyContent: 'center' },
  cancelText: { ...type.name, color: colors.textSecondary },
});
