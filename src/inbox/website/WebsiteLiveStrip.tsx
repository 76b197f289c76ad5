/*
 * Shows the live status of a chat's visitor above a row of buttons that send cards.
 * `useWebsiteLive` redraws the strip when a new status is stored for the chat. The checkout and
 * location buttons send at once, while products and carts are first put together in the picker;
 * all of them end in `send`. That function records which card types are under way and which one
 * failed, and the buttons, the picker and the error line read their state from there.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { FeatherName } from '../../foundation/kit/Icon';
import { InlineError } from '../../foundation/kit/InlineError';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { wholeRupees } from '../../foundation/texts/amounts';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import type { Id } from '../../foundation/records/ids';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import { Fact } from './Fact';
import { MemorySheet } from './MemorySheet';
import { type PickerMode, ProductPicker } from './ProductPicker';
import { sendWebsiteCards, type WebsiteCardRequest } from './websiteCards';
import { useWebsiteLive } from './websiteLive';
import type { WebsiteLiveState } from './websiteRecords';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = {
  waId: string;
  /** The customer to whom the chat was linked. */
  customerId: Id | null;
  /** Called after a message was sent to the chat. */
  onSent: () => void;
};

type CardType = WebsiteCardRequest['type'];

/** The type of card that the picker sends in each mode. */
const CARD_TYPES: Record<PickerMode, CardType> = { products: 'products', cart: 'staff_cart' };

/** What a website visitor is doing right now, and buttons to send them products, a cart or a request. */
export const WebsiteLiveStrip = (props: Props) => <Strip key={props.waId} {...props} />;

/**
 * The wrapper uses the chat id as key, so another chat starts with a closed picker, no error and
 * nothing under way. Without the key, these would carry over from the previous visitor.
 */
function Strip({ waId, customerId, onSent }: Props) {
  const live = useWebsiteLive(waId);
  const [picker, setPicker] = useState<PickerMode | null>(null);
  const [showsMemory, setShowsMemory] = useState(false);
  // Types of the cards under way. It is a list because different cards may overlap, for example
  // ['ask_location', 'checkout'], and each button looks only for its own type.
  const [sending, setSending] = useState<CardType[]>([]);
  // The last failure, kept with its card type to decide where it appears. A failed products card
  // is shown inside the picker while that is open for products, and otherwise below the buttons.
  const [failed, setFailed] = useState<{ type: CardType; error: string } | null>(null);
  /** The error to show inside the picker. */
  const pickerError = picker && failed?.type === CARD_TYPES[picker] ? failed : null;
  // The linked customer goes first: 507 wins over a recognised 506, and null falls back to 506.
  // The website's 0 for nobody is falsy, so the memory button stays hidden.
  const customer = customerId || live?.customer_id;

  function openPicker(mode: PickerMode): void {
    // An error from an earlier card would otherwise seem to belong to the picker that now opens.
    setFailed(null);
    setPicker(mode);
  }

  async function send(message: string, card: WebsiteCardRequest): Promise<void> {
    // Uses the updater form, here and after the request, because another card may start or finish
    // in the meantime. A list captured before the `await` would bring back or drop that card's
    // type.
    setSending((types) => [...types, card.type]);
    setFailed(null);
    const sent = await sendWebsiteCards(waId, message, [card]);
    // Runs before the result is checked, so the button is freed after a failure as well. It
    // removes by type, which relies on there being one request per type at a time.
    setSending((types) => types.filter((type) => type !== card.type));
    // Returns before the picker is closed and `onSent` is called, so the picks survive and staff
    // can press send again.
    if (!sent.success) return setFailed({ type: card.type, error: sent.error });
    // Leave the picker open if it is in another mode by now, because the user is picking something else.
    setPicker((mode) => (mode && CARD_TYPES[mode] === card.type ? null : mode));
    // This is the callback from the render in which the button was pressed. If the chat has
    // changed since, it still reports for the chat that got the message.
    onSent();
  }

  const sendButton = (
    type: 'checkout' | 'ask_location',
    icon: FeatherName,
    text: string,
    message: string,
  ) => {
    const busy = sending.includes(type);
    return (
      <SoftButton
        icon={icon}
        text={busy ? 'Sending…' : text}
        busy={busy}
        onPress={() => void send(message, { type })}
      />
    );
  };

  return (
    <View style={styles.strip}>
      {live && <LiveRows {...live} />}
      <ScrollRow contentContainerStyle={styles.buttons}>
        <SoftButton icon="grid" text="Send Products" onPress={() => openPicker('products')} />
        <SoftButton icon="shopping-bag" text="Build Cart" onPress={() => openPicker('cart')} />
        {sendButton('checkout', 'credit-card', 'Open Checkout', 'Order yahin se kar dijiye 👇')}
        {sendButton(
          'ask_location',
          'map-pin',
          'Ask Location',
          'Apni location bhej dijiye, delivery turant check kar deta hoon 👇',
        )}
        {!!customer && <SoftButton icon="cpu" text="AI Memory" onPress={() => setShowsMemory(true)} />}
      </ScrollRow>
      <InlineError text={pickerError ? '' : failed?.error} style={styles.problem} />
      {picker && (
        <ProductPicker
          mode={picker}
          busy={sending.includes(CARD_TYPES[picker])}
          problem={pickerError?.error ?? ''}
          onSend={(message, card) => void send(message, card)}
          onClose={() => setPicker(null)}
        />
      )}
      {showsMemory && !!customer && (
        <MemorySheet customerId={customer} onClose={() => setShowsMemory(false)} />
      )}
    </View>
  );
}

/** The website's names for the steps of its checkout. */
const CHECKOUT_STEP_LABEL: Record<string, string> = lookupTable({
  opened: 'Checkout opened',
  verify: 'Checkout · verifying mobile',
  address: 'Checkout · choosing address',
  location_ok: 'Checkout · picking time',
  slot: 'Checkout · picking time',
  payment: 'Checkout · choosing payment',
  placing: 'Placing order…',
  placed: 'Order placed ✓',
  payment_failed: 'Payment failed / cancelled',
});

/**
 * Relies on `websiteLiveOf` for real booleans and numbers, and for '' or null where the website
 * sent nothing; those rows are left out. A checkout step without a label is shown under the
 * website's own name for it. Every step but 'placed' has the warning colour, since the order is
 * not complete yet.
 */
const LiveRows = ({ viewing, online, cart, checkout_step: step, location }: WebsiteLiveState) => (
  <View style={styles.rows}>
    {!!viewing && <Fact icon="eye" text={`${online ? 'Now' : 'Last'}: ${viewing}`} />}
    {cart.count > 0 && (
      <Fact
        icon="shopping-cart"
        text={`Cart ${cart.count} ${cart.count === 1 ? 'item' : 'items'} · ${wholeRupees(cart.total)}`}
      />
    )}
    {!!step && (
      <Fact
        icon="credit-card"
        text={CHECKOUT_STEP_LABEL[step] ?? step}
        color={step === 'placed' ? colors.successStrong : colors.warning}
      />
    )}
    {location && (
      <Pressable accessibilityRole="link" hitSlop={6} onPress={() => void openOutsideLink(location.map)}>
        <Fact icon="map-pin" text={`Shared location: ${location.area} · open map`} color={colors.primary} />
      </Pressable>
    )}
  </View>
);

const styles = StyleSheet.create({
  strip: {
    gap: 4,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  buttons: { gap: 8, paddingHorizontal: SCREEN_X, paddingTop: 2 },
  rows: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16, rowGap: 4, paddingHorizontal: SCREEN_X },
  problem: { paddingHorizontal: SCREEN_X },
});
