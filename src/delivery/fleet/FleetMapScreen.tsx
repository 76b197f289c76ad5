import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SHOP_ADDRESS, SHOP_POSITION, shopNameOr } from '../../foundation/config';
import { useFloatingButtonSpace } from '../../foundation/look/floatingButtonSpace';
import { IconButton } from '../../foundation/kit/IconButton';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import { colors } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import type { Order } from '../../foundation/records/orderRecords';
import { haptics } from '../../platform/haptics';
import type { MapHandle } from '../../platform/MapView';
import { needsRider } from '../../orders/orderFacts';
import { fetchDispatchConfig } from '../runsClient';
import { FleetMap, type ShopLocation } from './FleetMap';
import { type FleetPartner, orderPositions, type PartnerStatus } from './fleetPartners';
import { currentFix } from './liveFixes';
import { PartnerCard } from './PartnerCard';
import { PartnerDrawer } from './PartnerDrawer';
import { useRoadRouteUpdates } from './useRoadRoute';
import { useFleet } from './useFleet';

type Props = { active: boolean; onBack: () => void };

const MAIN_STORE: ShopLocation = {
  ...SHOP_POSITION,
  name: `${shopNameOr('Kalvora')} Main Store`,
  address: SHOP_ADDRESS,
};

async function readStore(): Promise<ShopLocation> {
  const shop = (await fetchDispatchConfig())?.shop;
  if (!shop) throw new Error('The back office does not say where the shop is.');
  return { ...shop, name: shop.name || 'Main Store', address: shop.address || 'Pickup Hub' };
}

const FEED = { connecting: ' · connecting…', open: '', closed: ' · polling' };

/** The height of the closed drawer, and the part of the screen that the open one takes. */
const CLOSED_HEIGHT = 280;
const OPEN_SHARE = 0.65;
/** The height of the map's two buttons, of which the upper one may be covered in part. */
const TOOLS_HEIGHT = 100;

/** A rider's last position and all stops. */
function positionsOf(partner: FleetPartner): GeoPosition[] {
  const fix = currentFix(partner);
  return [...(fix ? [fix] : []), ...orderPositions(partner.orders)];
}

/** Shows the riders live on a map, with their orders and the orders that have no rider yet. */
export function FleetMapScreen({ active, onBack }: Props) {
  const { height } = useWindowDimensions();
  const { partners, orders, feed, isLoading, problem, refreshing, refresh } = useFleet(active);
  useRoadRouteUpdates(partners, active);
  const { data: store = MAIN_STORE } = usePageData({ active, read: readStore, fallbackError: '' });
  const waiting = orders.filter(needsRider);
  const [selectedId, setSelectedId] = useState<number | null>(null);
  const selected = partners.find(({ id }) => id === selectedId);
  const [isOpen, setOpen] = useState(false);
  const floatingRoom = useFloatingButtonSpace();
  const drawer = isOpen ? height * OPEN_SHARE : Math.min(CLOSED_HEIGHT + floatingRoom, height * OPEN_SHARE);
  // On a small phone the open drawer leaves no room for the map's buttons.
  const [mapHeight, setMapHeight] = useState(height);
  const hasTools = mapHeight - drawer > TOOLS_HEIGHT;

  const map = useRef<MapHandle>(null);
  const show = (places: GeoPosition[], span?: number): void =>
    map.current?.showAll(places, { top: 50, right: 50, bottom: drawer + 30, left: 50 }, span);

  const isFitted = useRef(false);
  const showAllOnce = useEffectEvent((fleet: FleetPartner[], orders: Order[]) => {
    const places = [...fleet.flatMap(positionsOf), ...orderPositions(orders)];
    if (isFitted.current || !places.length) return;
    isFitted.current = true;
    show([store, ...places]);
  });
  const isKnown = !isLoading && feed !== 'connecting';
  useEffect(() => {
    if (isKnown) showAllOnce(partners, waiting);
  }, [isKnown, partners, waiting]);

  function select(partner: FleetPartner): void {
    haptics.light();
    setSelectedId(partner.id);
    const fix = currentFix(partner);
    if (fix) show([fix], 0.02);
  }

  const count = (status: PartnerStatus): number =>
    partners.filter((partner) => partner.status === status).length;
  const delivering = count('delivering');
  const live = delivering + count('standby');

  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Fleet Map"
        subtitle={
          isLoading
            ? 'Loading…'
            : `${live} live · ${delivering} on delivery · ${partners.length} partners${FEED[feed]}`
        }
        onBack={onBack}
        mark={
          <View
            aria-hidden
            style={[styles.dot, { backgroundColor: feed === 'open' ? colors.coGreen : colors.warning }]}
          />
        }
      >
        <IconButton
          icon="refresh-cw"
          label="Refresh fleet"
          size={40}
          disabled={refreshing}
          onPress={refresh}
        />
      </MoneyHeader>
      <View style={styles.map} onLayout={({ nativeEvent }) => setMapHeight(nativeEvent.layout.height)}>
        <FleetMap
          ref={map}
          store={store}
          partners={partners}
          waiting={waiting}
          selectedId={selectedId}
          onSelect={select}
        />
        <View style={[styles.tools, { bottom: drawer + 14 }, !hasTools && { display: 'none' }]}>
          <IconButton
            icon="maximize"
            label="Fit All Partners"
            size={46}
            background={colors.surface}
            onPress={() => {
              haptics.light();
              show([
                store,
                ...partners.flatMap((partner) =>
                  partner.freshness === 'live' ? positionsOf(partner) : orderPositions(partner.orders),
                ),
              ]);
            }}
          />
          <IconButton
            icon="home"
            label="Center Store"
            size={46}
            background={colors.surface}
            onPress={() => {
              haptics.light();
              show([store], 0.035);
            }}
          />
        </View>
        <PartnerDrawer
          partners={partners}
          isLoading={isLoading}
          problem={problem}
          onRetry={refresh}
          selectedId={selectedId}
          card={selected ? <PartnerCard partner={selected} onClose={() => setSelectedId(null)} /> : null}
          onSelect={select}
          height={drawer}
          roomBelow={floatingRoom}
          isOpen={isOpen}
          onToggle={() => setOpen(!isOpen)}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.surfaceMuted },
  dot: { width: 9, height: 9, borderRadius: 5 },
  map: { flex: 1, overflow: 'hidden' },
  tools: { position: 'absolute', right: 14, gap: 10 },
});
