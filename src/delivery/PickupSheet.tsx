import { useState } from 'react';
import {
  ActivityIndicator,
  Pressable,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { tellFailure, tellMissing } from '../foundation/alerts/alertStore';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { Icon } from '../foundation/kit/Icon';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { Text } from '../foundation/kit/Text';
import { useNewestWins } from '../foundation/data/newestWins';
import type { Position } from '../foundation/links/outsideLinks';
import { spotOf } from '../foundation/links/position';
import { colors, SCREEN_X, type } from '../foundation/look/tokens';
import { AddressPinModal } from '../places/AddressPinModal';
import { geocode } from '../places/placesClient';
import { location } from '../platform/location';
import { pickupName } from './PickupRow';
import { DISPATCH_TONE } from './pinStatus';
import type { PickupPoint } from './runsClient';

type Props = {
  points: PickupPoint[];
  current: PickupPoint;
  onPick: (point: PickupPoint) => void;
  onClose: () => void;
};

const addressAt = async (here: Position): Promise<string> => (await geocode(here))?.address || spotOf(here);

/** Where the rider starts: one of the shop's own places, here, or anywhere on the map. */
export function PickupSheet({ points, current, onPick, onClose }: Props) {
  const screen = useWindowDimensions();
  const [isLocating, setLocating] = useState(false);
  const [isMapOpen, setMapOpen] = useState(false);

  const readings = useNewestWins();

  async function startHere(): Promise<void> {
    const isWanted = readings.ask();
    setLocating(true);
    try {
      if (await location.mayFind()) {
        const here = await location.find();
        const address = await addressAt(here);
        if (isWanted()) onPick({ id: 'here', name: 'My Current Location', address, ...here });
      } else if (isWanted())
        tellMissing('Location permission needed', 'Allow location to use where you are as the pickup.');
    } catch {
      if (isWanted()) tellFailure('No GPS', "Could not read this phone's location.");
    }
    setLocating(false);
  }

  function openMap(): void {
    // A slow fix would close the map over somebody who looks for the place himself.
    readings.drop();
    setLocating(false);
    setMapOpen(true);
  }

  return (
    <BottomSheet visible onClose={onClose} style={{ maxHeight: screen.height * 0.8 }}>
      <SheetHeader title="Pickup From" onClose={onClose} />
      <ScrollView style={{ flexGrow: 0 }} contentContainerStyle={styles.list}>
        {points.map((point) => (
          <Row
            key={point.id}
            icon="home"
            title={pickupName(point)}
            text={point.address}
            on={point.id === current.id}
            onPress={() => onPick(point)}
          />
        ))}
        <Row
          icon="navigation"
          title="Use My Current Location"
          busy={isLocating}
          onPress={() => void startHere()}
        />
        <Row icon="map-pin" title="Pick on Map" onPress={openMap} />
      </ScrollView>
      <AddressPinModal
        visible={isMapOpen}
        title="Pickup — pin the location"
        initial={current}
        hasExplicitGps
        onClose={() => setMapOpen(false)}
        onPick={(lat, lng, address) =>
          onPick({ id: 'pin', name: 'Custom Pickup', address: address || spotOf({ lat, lng }), lat, lng })
        }
      />
    </BottomSheet>
  );
}

type RowProps = {
  icon: string;
  title: string;
  text?: string;
  on?: boolean;
  busy?: boolean;
  onPress: () => void;
};

const Row = ({ icon, title, text, on = false, busy = false, onPress }: RowProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={title}
    aria-selected={on}
    aria-busy={busy}
    disabled={busy}
    onPress={onPress}
    style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
  >
    <View style={[styles.disc, on && { backgroundColor: DISPATCH_TONE.ok }]}>
      {busy ? (
        <ActivityIndicator size="small" color={DISPATCH_TONE.ok} />
      ) : (
        <Icon name={icon} size={17} color={on ? colors.white : DISPATCH_TONE.ok} />
      )}
    </View>
    <View style={styles.texts}>
      <Text style={styles.title}>{title}</Text>
      {!!text && (
        <Text numberOfLines={2} style={styles.text}>
          {text}
        </Text>
      )}
    </View>
    {on && <Icon name="check" size={19} color={DISPATCH_TONE.ok} />}
  </Pressable>
);

const styles = StyleSheet.create({
  list: { paddingHorizontal: SCREEN_X, paddingVertical: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 60, paddingVertical: 9 },
  disc: {
    width: 38,
    height: 38,
    borderRadius: 19,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.successSoft,
  },
  texts: { flex: 1, gap: 1 },
  title: { ...type.name, color: colors.text },
  text: { ...type.label, color: colors.textMuted },
});
