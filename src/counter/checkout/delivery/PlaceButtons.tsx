import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { SHOP_POSITION } from '../../../foundation/config';
import { Icon } from '../../../foundation/kit/Icon';
import { Text } from '../../../foundation/kit/Text';
import { colors } from '../../../foundation/look/tokens';
import { AddressPinModal } from '../../../places/AddressPinModal';
import { geocode } from '../../../places/placesClient';
import { haptics } from '../../../platform/haptics';
import { location } from '../../../platform/location';
import { checkoutStyles } from '../checkoutStyles';
import type { Checkout } from '../useCheckout';

type LocateMethod = 'geocode' | 'gps';

/** Buttons that set the delivery pin: on a map, from the typed address, or from the phone's GPS. */
export function PlaceButtons({ checkout: { state, dispatch } }: { checkout: Checkout }) {
  const [isMapOpen, setMapOpen] = useState(false);
  const [locating, setLocating] = useState<LocateMethod | null>(null);
  const { address, pin } = state;

  async function locateTyped(search: object): Promise<void> {
    const place = await geocode({ q: address.trim() });
    if (!place) {
      const reason = 'Address map pe nahi mila — pin lagakar bata dijiye.';
      return dispatch({ type: 'placeNotFound', reason, search });
    }
    haptics.success();
    const { lat, lng, precision } = place;
    dispatch({
      type: 'pinFound',
      pin: { lat, lng, tag: precision, ofAddress: true },
      lookedUp: address,
      search,
    });
  }

  async function useMyLocation(search: object): Promise<void> {
    if (!(await location.requestPermission())) {
      return dispatch({ type: 'placeNotFound', reason: 'Location permission nahi mili.', search });
    }
    const here = await location.find();
    const known = address.trim() ? null : await geocode(here);
    haptics.success();
    dispatch({ type: 'pinFound', pin: { ...here, tag: 'GPS' }, address: known?.address, search });
  }

  const start = (way: LocateMethod, find: (search: object) => Promise<void>) => async (): Promise<void> => {
    if (locating) return;
    setLocating(way);
    const search = {};
    dispatch({ type: 'placeSought', search });
    await find(search)
      .catch(() => {
        const reason = 'GPS nahi mil paya — map pe pin laga dijiye.';
        dispatch({ type: 'placeNotFound', reason, search });
      })
      .finally(() => setLocating(null));
  };

  const buttons = [
    { text: 'Pin on map', icon: 'map-pin' as const, isOff: false, press: () => setMapOpen(true) },
    {
      text: 'Locate',
      icon: 'search' as const,
      way: 'geocode',
      isOff: locating !== null || !address.trim(),
      press: start('geocode', locateTyped),
    },
    {
      text: 'My location',
      icon: 'crosshair' as const,
      way: 'gps',
      isOff: locating !== null,
      press: start('gps', useMyLocation),
    },
  ];
  return (
    <View style={styles.row}>
      {buttons.map(({ text, icon, way, isOff, press }) => {
        const isRunning = way !== undefined && way === locating;
        return (
          <Pressable
            key={text}
            accessibilityRole="button"
            aria-disabled={isOff}
            aria-busy={isRunning}
            disabled={isOff}
            onPress={() => void press()}
            style={({ pressed }) => [
              checkoutStyles.chip,
              styles.button,
              ((isOff && !isRunning) || pressed) && { opacity: 0.5 },
            ]}
          >
            {isRunning ? (
              <ActivityIndicator size="small" color={colors.coGreenStrong} />
            ) : (
              <Icon name={icon} size={15} color={colors.coGreenStrong} />
            )}
            <Text numberOfLines={1} style={[checkoutStyles.chipText, styles.text]}>
              {text}
            </Text>
          </Pressable>
        );
      })}
      <AddressPinModal
        visible={isMapOpen}
        title="Delivery location"
        initial={pin ?? SHOP_POSITION}
        hasExplicitGps={pin !== null}
        initialQuery={address}
        onClose={() => setMapOpen(false)}
        onPick={(lat, lng, found) => {
          dispatch({ type: 'pinFound', pin: { lat, lng, tag: 'Pinned' }, address: found });
          setMapOpen(false);
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  button: { flexGrow: 1, flexDirection: 'row', gap: 4, minHeight: 44, paddingHorizontal: 6 },
  text: { flexShrink: 1, color: colors.coInk },
});
