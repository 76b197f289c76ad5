import { ROSE } from '../foundation/kit/kitColors';
import { colors } from '../foundation/look/tokens';
import { hasPin } from '../places/orderPlace';
import { awaitsLocation, type Drop } from './drops';
import { lookupTable } from '../foundation/texts/lookupTable';

export const DISPATCH_TONE = {
  ok: colors.success,
  /** Approximate, or not ready yet. */
  warn: colors.warning,
  bad: ROSE,
  wait: colors.primary,
} as const;

type PinStatus = {
  /** A sentence for the drop's own sheet. */
  text: string;
  /** A few words for the route. */
  short: string;
  color: string;
};

const { ok, warn, bad, wait } = DISPATCH_TONE;

const SOURCES: Partial<Record<Drop['location_source'], PinStatus>> = lookupTable({
  whatsapp_gps: { text: "Exact pin from the customer's WhatsApp", short: 'WhatsApp pin', color: ok },
  map_pin: { text: 'Pinned on the map', short: 'Map pin', color: ok },
  customer_profile: { text: 'Pin from a saved address', short: 'Saved pin', color: ok },
  geocoded: {
    text: 'Approximate — found from the address text. Check it on the map.',
    short: 'Approx. pin',
    color: warn,
  },
});

/** Where a drop's pin comes from, with a colour for how exact it is. */
export function pinStatus(drop: Drop): PinStatus {
  if (awaitsLocation(drop))
    return {
      text: 'Waiting for the customer to share location on WhatsApp…',
      short: 'Waiting for pin',
      color: wait,
    };
  if (!hasPin(drop))
    return { text: 'No pin — the rider gets the address text only', short: 'No pin', color: bad };
  const other = drop.order_id
    ? { text: 'Pin from the order', short: 'Order pin', color: ok }
    : { text: 'Pin set', short: 'Pin set', color: ok };
  return SOURCES[drop.location_source] ?? other;
}
