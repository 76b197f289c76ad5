/*
 * Shows staff who a website visitor is and what is known about the visit. The values come from
 * `webVisitorOf`, which turns flags into booleans and counts into numbers, so the card can compare
 * them directly. Empty values either get a text such as 'City unknown' or drop their row, as with
 * the mobile number, the source and an empty cart. Both ages go through `timeAgo`, measured from
 * one shared moment.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { wholeRupees } from '../../foundation/texts/amounts';
import { openTelephone } from '../../foundation/links/outsideLinks';
import { joinWithDots } from '../../foundation/texts/text';
import { minutesAgoLabel, readServerTime } from '../../foundation/texts/time';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Fact } from './Fact';
import type { WebVisitorInfo } from './websiteRecords';
import { useNow } from '../../foundation/data/useNow';

function timeAgo(time: string, now: number): string {
  const date = readServerTime(time);
  // The empty text is falsy, and the card relies on that to leave out 'Seen …' and '· first seen
  // …' when there is no usable time.
  if (!date) return '';
  // Rounds to the nearest minute: 20 seconds are 0.33 and become 0, so 'just now', while 30
  // seconds are 0.5 and become 1. A server time slightly ahead of this device's clock gives a
  // negative number, which also reads 'just now'.
  const minutes = Math.round((now - date.getTime()) / 60_000);
  return minutes < 1 ? 'just now' : minutesAgoLabel(minutes);
}

/** Card with details about a website visitor. Only staff see it. */
export function WebVisitorCard({ info }: { info: WebVisitorInfo }) {
  const { customer_name, customer_mobile, online, last_seen, first_seen, city } = info;
  const { device, browser, source, page_views, cart_value } = info;
  const now = useNow(60_000);
  const seen = timeAgo(last_seen, now);
  const since = timeAgo(first_seen, now);
  // For the browser 'other' this passes false instead of a name, so a mobile visitor reads just
  // 'mobile'. If nothing is left to join, the empty text becomes 'Device unknown' below.
  const deviceText = joinWithDots(device, browser !== 'other' && browser);
  return (
    <View style={styles.card}>
      <View style={styles.line}>
        <View style={[styles.dot, online && styles.dotOn]} />
        <Text numberOfLines={1} style={styles.name}>
          {customer_name || 'Website visitor'}
        </Text>
        <Text style={[styles.status, online && styles.statusOn]}>
          {online ? 'On site now' : seen && `Seen ${seen}`}
        </Text>
      </View>
      {!!customer_mobile && (
        <Pressable
          accessibilityRole="link"
          accessibilityLabel={`Call ${customer_mobile}`}
          hitSlop={8}
          onPress={() => void openTelephone(customer_mobile)}
        >
          <Fact icon="phone" text={customer_mobile} color={colors.primary} />
        </Pressable>
      )}
      <Fact icon="map-pin" text={city || 'City unknown'} />
      <Fact icon={device === 'desktop' ? 'monitor' : 'smartphone'} text={deviceText || 'Device unknown'} />
      {!!source && <Fact icon="corner-down-right" text={`From ${source}`} />}
      <Fact
        icon="layers"
        text={`${page_views} ${page_views === 1 ? 'page' : 'pages'}${since && ` · first seen ${since}`}`}
      />
      {cart_value > 0 && (
        <Fact icon="shopping-cart" text={`Cart ${wholeRupees(cart_value)}`} color={colors.successStrong} />
      )}
      <Text style={styles.note}>Only staff see this and the grey activity lines.</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 420,
    gap: 6,
    marginBottom: 8,
    padding: 12,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  dot: { width: 9, height: 9, marginHorizontal: 2.5, borderRadius: 5, backgroundColor: colors.textFaint },
  dotOn: { backgroundColor: colors.go },
  name: { flex: 1, ...type.heading, color: colors.text },
  status: { ...type.label, color: colors.textMuted },
  statusOn: { ...type.strong, color: colors.goStrong },
  note: { marginTop: 2, ...type.caption, color: colors.textMuted },
});
