import { memo, type Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { MAP_TILES_URL, SHOP_POSITION } from '../../foundation/config';
import { Icon } from '../../foundation/kit/Icon';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import type { Order } from '../../foundation/records/orderRecords';
import { MapCircle, type MapHandle, MapLine, MapMarker, MapView } from '../../platform/MapView';
import { colors } from '../../foundation/look/tokens';
import type { FleetPartner } from './fleetPartners';
import { useCurrentFix } from './liveFixes';
import { RiderMarker } from './RiderMarker';
import { useRoadRoute } from './useRoadRoute';
import { StopPin } from './StopPin';

export type ShopLocation = GeoPosition & { name: string; address: string };

type Props = {
  ref: Ref<MapHandle>;
  store: ShopLocation;
  partners: FleetPartner[];
  /** Orders without a rider. */
  waiting: Order[];
  selectedId: number | null;
  onSelect: (partner: FleetPartner) => void;
};

/** If the GPS error is larger than this, a circle shows the area in which the rider is. */
const ACCURATE_M = 30;
const MAX_CIRCLE_M = 2000;

function AccuracyCircle({ partner }: { partner: FleetPartner }) {
  const fix = useCurrentFix(partner);
  if (!fix || fix.accuracy <= ACCURATE_M) return null;
  return (
    <MapCircle
      around={fix}
      metres={Math.min(MAX_CIRCLE_M, fix.accuracy)}
      color={`${partner.color}88`}
      fill={`${partner.color}1F`}
    />
  );
}

/** The rider's remaining route by road. */
const RoadLine = memo(function RoadLine({ partner, isDimmed }: { partner: FleetPartner; isDimmed: boolean }) {
  const road = useRoadRoute(partner);
  const { color } = partner;
  return (
    road && (
      <MapLine
        through={road.points}
        color={isDimmed ? `${color}66` : color}
        width={isDimmed ? 3 : 5}
        level={isDimmed ? 2 : 3}
      />
    )
  );
});

/** Map with the shop, the riders, their routes and their stops. */
export function FleetMap({ ref, store, partners, waiting, selectedId, onSelect }: Props) {
  const isDimmed = (id: number): boolean => selectedId !== null && selectedId !== id;
  const selected = partners.find(({ id }) => id === selectedId);
  return (
    <MapView
      ref={ref}
      start={SHOP_POSITION}
      span={0.06}
      tileUrl={MAP_TILES_URL}
      hidesPlaceNames
      style={StyleSheet.absoluteFill}
    >
      <MapMarker at={store} title={store.name} text={store.address} isPin level={8} drawingKey="store">
        <View style={styles.store}>
          <Icon name="store" set="mci" size={20} color={colors.white} />
        </View>
      </MapMarker>
      {partners.map((partner) => (
        <RoadLine key={partner.id} partner={partner} isDimmed={isDimmed(partner.id)} />
      ))}
      {waiting.map((order) => (
        <StopPin key={order.id} order={order} color={colors.textMuted} isDimmed={false} />
      ))}
      {partners.flatMap(({ id, color, orders }) =>
        orders.map((order) => (
          <StopPin key={`${id} ${order.id}`} order={order} color={color} isDimmed={isDimmed(id)} />
        )),
      )}
      {selected && <AccuracyCircle partner={selected} />}
      {partners.map((partner) => (
        <RiderMarker
          key={partner.id}
          partner={partner}
          isSelected={partner.id === selectedId}
          onPress={onSelect}
        />
      ))}
    </MapView>
  );
}

const styles = StyleSheet.create({
  store: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.white,
    borderRadius: 18,
    backgroundColor: colors.text,
  },
});
