import { useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions } from 'react-native';
import { showErrorAlert, showWarningAlert } from '../foundation/alerts/alertStore';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { OptionRow } from '../foundation/kit/OptionRow';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import type { GeoPosition } from '../foundation/links/outsideLinks';
import { positionText } from '../foundation/links/position';
import { SCREEN_X } from '../foundation/look/tokens';
import { AddressPinModal } from '../places/AddressPinModal';
import { geocode } from '../places/placesClient';
import { location } from '../platform/location';
import { pickupName } from './PickupRow';
import type { PickupPoint } from './runsClient';

type Props = {
  points: PickupPoint[];
  current: PickupPoint;
  onPick: (point: PickupPoint) => void;
  onClose: () => void;
};

const addressAt = async (here: GeoPosition): Promise<string> =>
  (await geocode(here))?.address || positionText(here);

/**
 * Chooses where a run starts: at one of the shop's places, at this phone's location, or anywhere on the map.
 */
export function PickupSheet({ points, current, onPick, onClose }: Props) {
  const screen = useWindowDimensions();
  const [isLocating, setLocating] = useState(false);
  const [isMapOpen, setMapOpen] = useState(false);

  const readings = useLatestOnlyGuard();

  async function startHere(): Promise<void> {
    const isWanted = readings.startRequest();
    setLocating(true);
    try {
      if (await location.requestPermission()) {
        const here = await location.find();
        const address = await addressAt(here);
        if (isWanted()) onPick({ id: 'here', name: 'My Current Location', address, ...here });
      } else if (isWanted())
        showWarningAlert('Location permission needed', 'Allow location to use where you are as the pickup.');
    } catch {
      if (isWanted()) showErrorAlert('No GPS', "Could not read this phone's location.");
    }
    setLocating(false);
  }

  function openMap(): void {
    // Ignore a location that is still being read, because it would close the map.
    readings.drop();
    setLocating(false);
    setMapOpen(true);
  }

  return (
    <BottomSheet visible onClose={onClose} style={{ maxHeight: screen.height * 0.8 }}>
      <SheetHeader title="Pickup From" onClose={onClose} />
      <ScrollView style={{ flexGrow: 0 }} contentContainerStyle={styles.list}>
        {points.map((point) => (
          <OptionRow
            key={point.id}
            icon="home"
            label={pickupName(point)}
            hint={point.address}
            on={point.id === current.id}
            onPress={() => onPick(point)}
          />
        ))}
        <OptionRow
          icon="navigation"
          label="Use My Current Location"
          on={false}
          busy={isLocating}
          onPress={() => void startHere()}
        />
        <OptionRow icon="map-pin" label="Pick on Map" on={false} onPress={openMap} />
      </ScrollView>
      <AddressPinModal
        visible={isMapOpen}
        title="Pickup — pin the location"
        initial={current}
        hasExplicitGps
        onClose={() => setMapOpen(false)}
        onPick={(lat, lng, address) =>
          onPick({
            id: 'pin',
            name: 'Custom Pickup',
            address: address || positionText({ lat, lng }),
            lat,
            lng,
          })
        }
      />
    </BottomSheet>
  );
}

const styles = StyleSheet.create({ list: { paddingHorizontal: SCREEN_X, paddingVertical: 6 } });
