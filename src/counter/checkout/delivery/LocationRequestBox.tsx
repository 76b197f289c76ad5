/*
 * Sends a location request to the customer's WhatsApp number and then polls until a place arrives
 * or the time limit passes. The request is kept in the checkout state rather than here, so the
 * button label, the strip and the polling all follow that one record. A tap goes through
 * askOnWhatsApp, which dispatches the request; this switches on the polling of check, which
 * dispatches the place. Failures go to the same state as a reason for the missing place.
 */
import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../../foundation/kit/Icon';
import { Text } from '../../../foundation/kit/Text';
import { whatsAppNumber, withoutIndiaCode } from '../../../foundation/texts/mobile';
import { colors, radius, type } from '../../../foundation/look/tokens';
import { usePolling } from '../../../foundation/data/usePolling';
import { checkCustomerLocation, requestCustomerLocation } from '../../../places/placesClient';
import { haptics } from '../../../platform/haptics';
import {
  checkoutBuyer,
  checkoutCustomerName,
  currentLocationRequest,
  hasBackOfficeId,
} from '../checkoutState';
import { checkoutStyles } from '../checkoutStyles';
import type { Checkout } from '../useCheckout';
import type { LocationRequest } from './placeEntries';
import { clock } from '../../../platform/clock';

/**
 * With the limit below, one request is checked about 150 times at most.
 */
const POLL_INTERVAL_MS = 4000;
/**
 * After this time the app stops polling for the customer's answer. The back office adds a later answer to the
 * saved order.
 */
const POLL_LIMIT_MS = 600_000;

/** Asks the customer on WhatsApp for the exact place, and waits for it. */
export function LocationRequestBox({ checkout: { state, dispatch } }: { checkout: Checkout }) {
  const [isSending, setSending] = useState(false);
  const { customer } = state;
  // Worked out anew on each render, so the button brightens as soon as the buyer's mobile becomes
  // usable.
  const phone = withoutIndiaCode(whatsAppNumber(checkoutBuyer(state).mobile));
  const request = currentLocationRequest(state);

  async function check(): Promise<void> {
    // The limit is measured from sentAt, taken from this device's clock, and not from the since
    // value of the back office, so a difference between the two clocks does not shorten it.
    if (!request || clock.now() - request.sentAt >= POLL_LIMIT_MS) return;
    // Uses the number the request went to, not the one now in the form, which may have been edited
    // since.
    const place = await checkCustomerLocation({ phone: request.phone, since: request.since });
    if (!place) return;
    haptics.success();
    // Carries the request along with the place, so the answer stays tied to the request that was
    // polled even if a newer one was sent during the wait.
    dispatch({ type: 'locationShared', request, place });
  }
  // Polling needs a request that has a since value and is still unanswered; once the state marks
  // it answered, the condition turns false.
  usePolling(check, POLL_INTERVAL_MS, !!request?.since && !request.isAnswered);

  async function askOnWhatsApp(): Promise<void> {
    // The button is only dimmed without a number, not disabled, so a tap can explain what is
    // missing.
    if (!phone) {
      const reason = 'WhatsApp ke liye pehle customer ka 10-digit mobile daaliye.';
      return dispatch({ type: 'placeNotFound', reason });
    }
    setSending(true);
    // Clears the reason left by an earlier attempt before the new one starts.
    dispatch({ type: 'placeNotFound', reason: '' });
    const person = {
      phone,
      customer_name: checkoutCustomerName(state),
      customer_id: hasBackOfficeId(customer) ? customer.id : undefined,
    };
    const answer = await requestCustomerLocation(
      person,
      'WhatsApp request nahi gaya — customer se address phone pe le lijiye.',
    );
    setSending(false);
    if (answer.success) {
      haptics.success();
      const { requested_at: since = '', via = '' } = answer;
      // Stores the phone as it was when the request was sent. Asking again builds a fresh record
      // with a new sentAt, which restarts the time limit.
      const sent: LocationRequest = { phone, since, via, sentAt: clock.now(), isAnswered: false };
      dispatch({ type: 'locationAsked', request: sent, wantedFor: customer });
    } else {
      haptics.error();
      // The customer was read before the wait, so wantedFor names the one the request was made
      // for, not whoever is selected by now.
      dispatch({ type: 'placeNotFound', reason: answer.error, wantedFor: customer });
    }
  }

  return (
    <View style={styles.box}>
      <Pressable
        accessibilityRole="button"
        aria-busy={isSending}
        disabled={isSending}
        needsOffscreenAlphaCompositing
        onPress={() => void askOnWhatsApp()}
        style={({ pressed }) => [styles.button, (!phone || pressed) && { opacity: 0.6 }]}
      >
        {isSending ? (
          <ActivityIndicator color={colors.white} />
        ) : (
          <Icon name="whatsapp" set="mci" size={20} color={colors.white} />
        )}
        <Text style={styles.buttonText}>
          {request ? 'Dobara location mangao' : 'WhatsApp pe location mangao'}
        </Text>
      </Pressable>
      {request ? (
        <Text
          accessibilityLiveRegion="polite"
          style={[checkoutStyles.strip, !request.isAnswered && styles.waiting]}
        >
          {stripText(request)}
        </Text>
      ) : (
        !phone && (
          <Text style={checkoutStyles.note}>
            Pehle upar customer ka mobile daaliye — unhe Send-location button jaayega.
          </Text>
        )
      )}
    </View>
  );
}

/**
 * An answer takes precedence over the way the request was sent. The template text differs because
 * it tells the user that the customer's chat window had been closed.
 */
function stripText({ isAnswered, via }: LocationRequest): string {
  if (isAnswered) return '✅ Customer ne location bheji — pin lag gaya.';
  return via === 'template'
    ? '⏳ Customer ka WhatsApp 24 ghante se band tha — location request bheja gaya hai. Customer location share karega to pin apne aap lag jayega.'
    : '⏳ Send-location button bheja — location ka intezaar. Order abhi save kar sakte hain; pin aane pe order pe apne aap lagega.';
}

const styles = StyleSheet.create({
  box: { gap: 8 },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 48,
    borderRadius: radius.sm,
    backgroundColor: colors.coGreenStrong,
  },
  buttonText: { flexShrink: 1, textAlign: 'center', ...type.heading, color: colors.white },
  waiting: { color: colors.warningInk, backgroundColor: colors.warningPale },
});
