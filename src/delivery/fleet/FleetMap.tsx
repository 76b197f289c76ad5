import { memo, type Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { MAP_PICTURES, SHOP_POSITION } from '../../foundation/config';
import { Icon } from '../../foundation/kit/Icon';
import type { Position } from '../../foundation/links/outsideLinks';
import type { Order } from '../../foundation/records/orderRecords';
import { MapCircle, type MapHandle, MapLine, MapMarker, MapView } from '../../platform/MapView';
import { colors } from '../../foundation/look/tokens';
import type { FleetPartner } from './fleetPartners';
import { useFix } from './liveFixes';
import { RiderMarker } from './RiderMarker';
import { useRoad } from './roads';
import { StopPin } from './StopPin';

export type Store = Position & { name: string; address: string };

type Props = {
  ref: Ref<MapHandle>;
  store: Store;
  partners: FleetPartner[];
  /** Orders that nobody has yet. */
  waiting: Order[];
  selectedId: number | null;
  onSelect: (partner: FleetPartner) => void;
};

/** An inaccurate place is drawn as the circle that the rider is in. */
const ACCURATE_M = 30;
const WIDEST_M = 2000;

function Around({ partner }: { partner: FleetPartner }) {
  const fix = useFix(partner);
  if (!fix || fix.accuracy <= ACCURATE_M) return null;
  return (
    <MapCircle
      around={fix}
      metres={Math.min(WIDEST_M, fix.accuracy)}
      color={`${partner.color}88`}
      fill={`${partner.color}1F`}
    />
  );
}

/** The way by road that he still has to go. */
const Way = memo(function Way({ partner, isDimmed }: { partner: FleetPartner; isDimmed: boolean }) {
  const road = useRoad(partner);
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

/** The town with its riders, their ways and the doors that they go to. */
export function FleetMap({ ref, store, partners, waiting, selectedId, onSelect }: Props) {
  const isDimmed = (id: number): boolean => selectedId !== null && selectedId !== id;
  const selected = partners.find(({ id }) => id === selectedId);
  return (
    <MapView
      ref={ref}
      start={SHOP_POSITION}
      span={0.06}
      pictures={MAP_PICTURES}
      plain
      style={StyleSheet.absoluteFill}
    >
      <MapMarker at={store} title={store.name} text={store.address} stands level={8} look="store">
        <View style={styles.store}>
          <Icon name="store" set="mci" size={20} color={colors.white} />
        </View>
      </MapMarker>
      {partners.map((partner) => (
        <Way key={partner.id} partner={partner} isDimmed={isDimmed(partner.id)} />
      ))}
      {waiting.map((order) => (
        <StopPin key={order.id} order={order} color={colors.textMuted} isDimmed={false} />
      ))}
      {partners.flatMap(({ id, color, orders }) =>
        orders.map((order) => (
          <StopPin key={`${id} ${order.id}`} order={order} color={color} isDimmed={isDimmed(id)} />
        )),
      )}
      {selected && <Around partner={selected} />}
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
