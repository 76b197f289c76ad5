import { StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { FigureRow } from '../../foundation/kit/FigureRow';
import { Hint } from '../../foundation/kit/Hint';
import { Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { SideBySide } from '../../foundation/kit/SideBySide';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { openTelephone, openWhatsApp } from '../../foundation/links/outsideLinks';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { readableStatus, STATUS_COLORS } from './fleetLook';
import type { FleetPartner } from './fleetPartners';
import { Initials } from './Initials';
import { useCurrentFix } from './liveFixes';
import { useRoadRoute } from './useRoadRoute';

type Props = { partner: FleetPartner; onClose: () => void };

function badgeOf({ status, freshness, ago }: FleetPartner): string {
  if (status === 'delivering') return 'ON DELIVERY';
  if (status === 'standby') return 'STANDBY · LIVE';
  return freshness === 'stale' ? `LAST SEEN ${ago.toUpperCase()}` : 'OFFLINE';
}

/** The rider's speed, GPS accuracy, remaining route and last report. */
function RideFigures({ partner }: { partner: FleetPartner }) {
  const { freshness, orders, ago } = partner;
  const fix = useCurrentFix(partner);
  const road = useRoadRoute(partner);
  const kmh = freshness === 'live' ? Math.round((fix?.speed ?? 0) * 3.6) : 0;
  const accuracy = fix?.accuracy
    ? `±${Math.round(fix.accuracy)} m`
    : fix?.source === 'server'
      ? 'Server ping'
      : '—';
  const way = road
    ? `${(road.metres / 1000).toFixed(1)} km · ${Math.round(road.seconds / 60)} min`
    : orders.length
      ? '…'
      : '—';
  const figures = { SPEED: `${kmh} km/h`, 'GPS ACCURACY': accuracy, ROUTE: way, 'LAST PING': ago };
  return <FigureRow big items={Object.entries(figures).map(([label, value]) => ({ label, value }))} />;
}

/** Explains why the rider has no deliveries, or no current position. */
function noticeOf({ status, freshness, ago }: FleetPartner): string {
  if (status !== 'offline') return 'Partner is on standby with live background GPS. No orders assigned.';
  return freshness === 'stale'
    ? `No GPS for ${ago} — the pin shows where the app last reported, not where the partner is now.`
    : 'No location reported yet. The rider app must be installed, logged in and granted location permission.';
}

/** The details of one rider, with the orders to deliver. */
export function PartnerCard({ partner, onClose }: Props) {
  const { id, name, phone, color, status, onShift, orders } = partner;
  const tone = STATUS_COLORS[status];
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <Initials name={name} color={color} size={46} />
        <View style={styles.texts}>
          <Text accessibilityRole="header" numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Text style={[styles.badge, { color: tone }]}>{badgeOf(partner)}</Text>
          <Hint
            text={[phone || 'No phone recorded', `ID #${id}`, onShift ? 'On shift' : 'Off shift'].join(' · ')}
          />
        </View>
        <IconButton icon="x" label="Close partner" onPress={onClose} />
      </View>
      {!!phone && (
        <SideBySide>
          <SoftButton icon="phone" text="Call Partner" onPress={() => void openTelephone(phone)} />
          <SoftButton
            icon="whatsapp"
            set="mci"
            text="WhatsApp"
            color={colors.white}
            background={colors.coGreenStrong}
            onPress={() => void openWhatsApp(phone)}
          />
        </SideBySide>
      )}
      <RideFigures partner={partner} />
      {orders.length ? (
        <>
          <Text
            accessibilityRole="header"
            style={styles.label}
          >{`ACTIVE DELIVERIES (${orders.length})`}</Text>
          {orders.map((order) => (
            <View key={order.id} style={styles.order}>
              <View style={styles.orderHead}>
                <Text style={styles.orderName}>Order #{order.id}</Text>
                <Text style={styles.label}>{readableStatus(order.status).toUpperCase()}</Text>
              </View>
              <Text numberOfLines={1} style={styles.orderName}>
                {order.customer_name}
              </Text>
              <Text numberOfLines={2} style={styles.note}>
                {order.delivery_address || 'No address specified'}
              </Text>
            </View>
          ))}
        </>
      ) : (
        <View style={styles.notice}>
          <Icon
            name={status === 'offline' ? 'wifi-off' : 'check-circle'}
            size={18}
            color={status === 'offline' ? colors.textMuted : colors.success}
          />
          <Text style={[styles.note, styles.texts]}>{noticeOf(partner)}</Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...panel, gap: 12, marginHorizontal: SCREEN_X, marginTop: 4, marginBottom: 12, padding: 12 },
  head: { flexDirection: 'row', gap: 12 },
  texts: { flex: 1, gap: 1 },
  name: { ...type.title, color: colors.text },
  badge: type.tag,
  note: { ...type.label, color: colors.textMuted },
  label: { ...type.badge, color: colors.textMuted },
  order: { gap: 2, padding: 10, borderRadius: radius.field, backgroundColor: colors.surfaceSoft },
  orderHead: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  orderName: { ...type.labelStrong, color: colors.text },
  notice: { flexDirection: 'row', alignItems: 'center', gap: 10 },
});
