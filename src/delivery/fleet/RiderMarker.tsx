import { memo, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { MapMarker, type MarkerHandle } from '../../platform/MapView';
import type { GpsFix } from './fleetNode';
import { inkOn } from './fleetLook';
import { type FleetPartner, lastFix } from './fleetPartners';
import { currentFix, useLiveFixes } from './liveFixes';

type Props = { partner: FleetPartner; isSelected: boolean; onPress: (partner: FleetPartner) => void };

/**
 * In degrees. The arrow only turns in steps, because the phone has to draw the whole marker again for each
 * change.
 */
const STEP = 30;
const angleOf = ({ bearing }: GpsFix): number | null => (bearing ? Math.round(bearing / STEP) * STEP : null);

/**
 * Returns a function that repeats the previous fix until the arrow has to turn, so that mere moves do not
 * render the marker again.
 */
function keepFixUntilTurn(): (fix: GpsFix | null) => GpsFix | null {
  let last: GpsFix | null = null;
  return (fix) => {
    if (!last || !fix || angleOf(last) !== angleOf(fix)) last = fix;
    return last;
  };
}

/** A rider's marker on the map. If the last report is old, the marker is faint and tells how old. */
export const RiderMarker = memo(function RiderMarker({ partner, isSelected, onPress }: Props) {
  const [drawn] = useState(keepFixUntilTurn);
  const fix = useLiveFixes((fixes) => drawn(lastFix(partner, fixes)));
  const marker = useRef<MarkerHandle>(null);
  useEffect(() => {
    const follow = (): void => {
      const now = currentFix(partner);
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
  const turn = isLive ? angleOf(fix) : null;
  return (
    <MapMarker
      ref={marker}
      at={fix}
      isPin
      level={isSelected ? 30 : isLive ? 20 : 1}
      opacity={isLive ? 1 : 0.35}
      onPress={() => onPress(partner)}
      drawingKey={[text, color, icon, turn, isSelected].join('|')}
    >
      <View style={styles.marker}>
        <View style={[styles.bubble, { borderColor: color }, isSelected && styles.selected]}>
          <Icon name={icon} set="mci" size={20} color={color} />
          {turn !== null && (
            <View
              style={[
                styles.arrow,
                {
                  borderBottomColor: color,
                  transform: [{ rotate: `${turn}deg` }, { translateY: -ARROW_DISTANCE }],
                },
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
/** The space around the bubble for the arrow, and the arrow's distance from the centre. */
const ARROW_MARGIN = 10;
const ARROW_DISTANCE = 24;

const styles = StyleSheet.create({
  marker: { alignItems: 'center', maxWidth: 220 },
  bubble: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    margin: ARROW_MARGIN,
    borderWidth: 3,
    borderRadius: SIZE / 2,
    backgroundColor: colors.surface,
  },
  // None of the riders' colours is this blue.
  selected: { borderColor: '#3B82F6', transform: [{ scale: 1.15 }] },
  // Slim, because a triangle with three equal sides seems to point anywhere.
  arrow: {
    position: 'absolute',
    borderLeftWidth: 4,
    borderRightWidth: 4,
    borderBottomWidth: 10,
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
