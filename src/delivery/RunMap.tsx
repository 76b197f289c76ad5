import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { MAP_IMAGE_HOST, MAP_IMAGE_KEY } from '../foundation/config';
import { panel } from '../foundation/look/formStyles';
import { Hint } from '../foundation/kit/Hint';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import type { GeoPosition } from '../foundation/links/outsideLinks';
import { colors, radius, tabularDigits, type } from '../foundation/look/tokens';
import { hasPin } from '../places/orderPlace';
import { Photo } from '../platform/Photo';
import { type Drop, dropCountText } from './drops';
import { routeKm } from './route';

const PICTURE = { width: 640, height: 280 };

const pairOf = ({ lat, lng }: GeoPosition): string => `${lat},${lng}`;

/** URL of a map picture with the pickup, the numbered drops and a line through them. */
export function runMapUrl(pickup: GeoPosition, drops: readonly Drop[]): string {
  const pins = drops
    .map((drop, place) => ({ ...drop, label: place < 9 ? String(place + 1) : '' }))
    .filter(hasPin);
  const marker = (color: string, label: string, at: GeoPosition): string =>
    `&markers=color:${color}%7Clabel:${label}%7C${pairOf(at)}`;
  const sight = pins.length
    ? `&path=color:0x2563EBCC%7Cweight:4%7C${[pickup, ...pins].map(pairOf).join('%7C')}`
    : `&center=${pairOf(pickup)}&zoom=14`;
  return [
    `${MAP_IMAGE_HOST}/maps/api/staticmap?size=${PICTURE.width}x${PICTURE.height}&scale=2&maptype=roadmap`,
    marker('0x059669', 'P', pickup),
    ...pins.map((pin) => marker('0x2563EB', pin.label, pin)),
    sight,
    `&key=${MAP_IMAGE_KEY}`,
  ].join('');
}

type Props = { pickup: GeoPosition; drops: Drop[]; onOpen: () => void };

/** Shows the planned run on a map, with its length. */
export function RunMap({ pickup, drops, onOpen }: Props) {
  const url = runMapUrl(pickup, drops);
  /** URL of the last picture that has loaded. It stays until the next one has loaded. */
  const [shown, setShown] = useState('');
  /** URL of the picture that failed to load. */
  const [failed, setFailed] = useState('');
  const km = routeKm(pickup, drops);
  const unpinned = drops.filter((drop) => !hasPin(drop)).length;
  return (
    <View style={[panel, styles.card]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Open the route in the map app"
        onPress={onOpen}
        style={StyleSheet.absoluteFill}
      >
        {failed !== url && (
          <>
            {!!shown && shown !== url && <Photo key="before" url={shown} />}
            <Photo key={url} url={url} onLoad={() => setShown(url)} onError={() => setFailed(url)} />
          </>
        )}
      </Pressable>
      {failed === url && (
        <View style={styles.failed}>
          <Hint text="The map picture could not be loaded." />
          <SoftButton icon="refresh-cw" text="Retry" onPress={() => setFailed('')} />
        </View>
      )}
      {drops.length > 0 && (
        <View style={styles.pill}>
          <Text style={styles.pillText}>
            {km > 0 ? `≈ ${km.toFixed(1)} km` : dropCountText(drops.length)}
            {unpinned > 0 && ` · ${unpinned} without pin`}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    width: '100%',
    aspectRatio: PICTURE.width / PICTURE.height,
    backgroundColor: colors.surfaceMuted,
    overflow: 'hidden',
  },
  failed: {
    ...StyleSheet.absoluteFill,
    pointerEvents: 'box-none',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
  },
  // Taps go through to the map. Only for views: Android ignores it on a text.
  pill: {
    pointerEvents: 'none',
    position: 'absolute',
    left: 10,
    bottom: 10,
    paddingHorizontal: 11,
    paddingVertical: 5,
    borderRadius: radius.lg,
    backgroundColor: colors.shade,
  },
  pillText: { ...tabularDigits, ...type.tag, color: colors.white },
});
