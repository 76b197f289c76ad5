import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, fonts } from '../../foundation/tokens';
import { MapMarker } from '../../platform/MapView';
import type { FleetPartner } from './fleetPartners';
import { inkOn } from './fleetLook';
import { useLiveFix } from './liveFixes';

type Props = {
  partner: FleetPartner;
  /** How long ago he was heard of. */
  ago: string;
  isSelected: boolean;
  onPress: (partner: FleetPartner) => void;
};

/** A phone draws a marker anew for each change of its look: an arrow that turns with every bend would never rest. */
const TURN = 30;

/** A rider where he is. Who has been silent for a while stands there faintly, with the time that has passed. */
export const RiderMarker = memo(function RiderMarker({ partner, ago, isSelected, onPress }: Props) {
  const { name, color, status, freshness } = partner;
  const fix = useLiveFix(partner);
  if (!fix) return null;
  const isLive = freshness === 'live';
  const text = isLive ? name : `${name} · ${ago}`;
  const icon = status === 'delivering' ? 'moped' : 'bike-fast';
  const turn = isLive && fix.bearing ? Math.round(fix.bearing / TURN) * TURN : null;
  return (
    <MapMarker
      at={fix}
      stands
      level={isSelected ? 30 : isLive ? 20 : 1}
      opacity={isLive ? 1 : 0.35}
      onPress={() => onPress(partner)}
      look={[text, color, icon, turn, isSelected].join('|')}
    >
      <View style={styles.marker}>
        <View style={styles.room}>
          <View style={[styles.bubble, { borderColor: color }, isSelected && styles.selected]}>
            <Icon name={icon} set="mci" size={20} color={color} />
          </View>
          {turn !== null && (
            <View style={[styles.turned, { transform: [{ rotate: `${turn}deg` }] }]}>
              <Icon name="navigation" set="mci" size={14} color={color} />
            </View>
          )}
        </View>
        <Text numberOfLines={1} style={[styles.name, { backgroundColor: color, color: inkOn(color) }]}>
          {text}
        </Text>
      </View>
    </MapMarker>
  );
});

const SIZE = 38;

const styles = StyleSheet.create({
  marker: { alignItems: 'center', maxWidth: 150 },
  room: { padding: 10 },
  bubble: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 3,
    borderRadius: SIZE / 2,
    backgroundColor: '#FFFFFF',
  },
  selected: { borderColor: '#3B82F6', transform: [{ scale: 1.15 }] },
  // As large as the bubble's room, so that the arrow goes round it.
  turned: { ...StyleSheet.absoluteFill, alignItems: 'center' },
  name: {
    marginTop: -6,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 8,
    borderWidth: 1,
    borderColor: colors.surface,
    overflow: 'hidden',
    fontFamily: fonts.bodyBold,
    fontSize: 11.5,
  },
});
