import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SHOP_POSITION } from '../../foundation/config';
import { Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import { positionText } from '../../foundation/links/position';
import { colors, radius, type } from '../../foundation/look/tokens';
import { AddressPinModal } from '../../places/AddressPinModal';
import { PasteLinkDialog } from './PasteLinkDialog';
import type { ShipLocation } from './shippingClient';
import { type LocationSource, useDoorSearch } from './useDoorSearch';

type Props = {
  pin: GeoPosition | null;
  phone: string;
  name: string;
  /** The typed address, for which the map searches if there is no pin. */
  address: string;
  onLocated: (location: ShipLocation, source: LocationSource) => void;
  onClear: () => void;
};

/**
 * Shows whether the exact location of the receiver's door is known, and three ways to get it. Needs a new
 * `key` for each receiver.
 */
export function LocationCard({ pin, phone, name, address, onLocated, onClear }: Props) {
  const door = useDoorSearch({ phone, name, onLocated });
  const [open, setOpen] = useState<'map' | 'link' | null>(null);
  const close = (): void => setOpen(null);
  const isBusy = door.busy !== null;
  return (
    <View style={styles.card}>
      <View style={styles.line}>
        <Icon name="map-pin" size={22} color={pin ? colors.success : colors.warning} />
        <TitleAndSubtitle
          title={pin ? 'Exact location saved' : 'No exact location yet'}
          sub={
            pin
              ? `${positionText(pin)} · QR opens directions to the door`
              : 'The QR will search the typed address. Get the pin for exact delivery.'
          }
          strong
        />
        {pin && <IconButton icon="x" label="Clear location" onPress={onClear} />}
      </View>
      {door.isWaiting && (
        <View style={[styles.line, styles.waiting]}>
          <ActivityIndicator size="small" color={colors.success} />
          <Text accessibilityLiveRegion="polite" style={[styles.note, styles.texts]}>
            Waiting for {name || 'the customer'} to share on WhatsApp… fills in by itself.
          </Text>
          <SoftButton icon="x" text="Stop" label="Stop waiting" onPress={door.stopWaiting} />
        </View>
      )}
      <View style={styles.ways}>
        <SoftButton
          icon="whatsapp"
          set="mci"
          text="Ask on WhatsApp"
          color={colors.white}
          background={colors.coGreenStrong}
          busy={door.busy === 'whatsapp'}
          disabled={isBusy || door.isWaiting}
          onPress={() => void door.ask()}
          style={styles.way}
        />
        <SoftButton
          icon="map"
          text="Pick on map"
          busy={door.busy === 'map'}
          disabled={isBusy}
          onPress={() => setOpen('map')}
          style={styles.way}
        />
        <SoftButton
          icon="link"
          text="Paste link"
          disabled={isBusy}
          onPress={() => setOpen('link')}
          style={styles.way}
        />
      </View>
      <AddressPinModal
        visible={open === 'map'}
        initial={pin ?? SHOP_POSITION}
        hasExplicitGps={!!pin}
        initialQuery={pin ? '' : address}
        title="Pin the customer's door"
        onClose={close}
        onPick={(lat, lng, found) => {
          close();
          void door.pick({ lat, lng, address: found });
        }}
      />
      {open === 'link' && (
        <PasteLinkDialog
          busy={door.busy === 'link'}
          onUse={(link) => void door.findLinkLocation(link).then((isFound) => isFound && close())}
          onClose={() => {
            door.cancelLinkSearch();
            close();
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 2 },
  note: { ...type.label, color: colors.textSecondary },
  waiting: { padding: 10, borderRadius: radius.sm, backgroundColor: colors.successSoft },
  ways: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  way: { flexGrow: 1, height: 46 },
});
