import { memo, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { MapMarker, type MarkerHandle } from '../../platform/MapView';
import type { Fix } from './fleetNode';
import { inkOn } from './fleetLook';
import { type FleetPartner, lastFix } from './fleetPartners';
import { fixNow, useLiveFixes } from './liveFixes';

type Props = { partner: FleetPartner; isSelected: boolean; onPress: (partner: FleetPartner) => void };

/** A phone draws a marker anew for each change of its look: an arrow that turns with every bend would never rest. */
const TURN = 30;
const turnOf = ({ bearing }: Fix): number | null => (bearing ? Math.round(bearing / TURN) * TURN : null);

/** Answers the former fix as long as a rider only moves on, and looks the same. */
function whileMoving(): (fix: Fix | null) => Fix | null {
  let last: Fix | null = null;
  return (fix) => {
    if (!last || !fix || turnOf(last) !== turnOf(fix)) last = fix;
    return last;
  };
}

/** A rider where he is. Who has been silent for a while stands there faintly, with the time that has passed. */
export const RiderMarker = memo(function RiderMarker({ partner, isSelected, onPress }: Props) {
  const [drawn] = useState(whileMoving);
  const fix = useLiveFixes((fixes) => drawn(lastFix(partner, fixes)));
  const marker = useRef<MarkerHandle>(null);
  useEffect(() => {
    const follow = (): void => {
      const now = fixNow(partner);
      if (now) marker.current?.moveTo(now);
    };
    follow();
    return useLiveFixes.subscribe(follow);
  }, [partner]);
  if (!fix) return null;

  const { name, color, status, freshness, ago } = partner;
  const isLive = freshness === 'live';
  const text = isLive ? name : `${name} · ${ago}`;
  const icon = status === 'delivering' ? 'moped' : 'bike-fast';
  const turn = isLive ? turnOf(fix) : null;
  return (
    <MapMarker
      ref={marker}
      at={fix}
      stands
      level={isSelected ? 30 : isLive ? 20 : 1}
      opacity={isLive ? 1 : 0.35}
      onPress={() => onPress(partner)}
      look={[text, color, icon, turn, isSelected].join('|')}
    >
      <View style={styles.marker}>
        <View style={[styles.bubble, { borderColor: color }, isSelected && styles.selected]}>
          <Icon name={icon} set="mci" size={20} color={color} />
          {turn !== null && (
            <View
              style={[
                styles.arrow,
                { borderBottomColor: color, transform: [{ rotate: `${turn}deg` }, { translateY: -OUT }] },
              ]}
            />
          )}
        </View>
        <Text style={[styles.name, { backgroundColor: color, color: inkOn(color) }]}>{text}</Text>
      </View>
    </MapMarker>
  );
});

const SIZE = 38;
/** Around the bubble, for the arrow, and how far that is from its middle. */
const ROOM = 10;
const OUT = 24;

const styles = StyleSheet.create({
  marker: { alignItems: 'center', maxWidth: 220 },
  bubble: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    margin: ROOM,
    borderWidth: 3,
    borderRadius: SIZE / 2,
    backgroundColor: colors.surface,
  },
  // No rider has this blue.
  selected: { borderColor: '#3B82F6', transform: [{ scale: 1.15 }] },
  arrow: {
    position: 'absolute',
    borderLeftWidth: 6,
    borderRightWidth: 6,
    borderBottomWidth: 9,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
  },
  name: {
    marginTop: -6,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: radius.field,
    borderWidth: 1,
    borderColor: colors.surface,
    ...type.badge,
    textAlign: 'center',
  },
});
