import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { MAP_TILES_URL } from '../foundation/config';
import { noFocusRing, PANEL_BORDER } from '../foundation/look/formStyles';
import { BigButton } from '../foundation/kit/BigButton';
import { BottomBar } from '../foundation/kit/BottomBar';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import { InlineError } from '../foundation/kit/InlineError';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { TextInput } from '../foundation/kit/TextInput';
import type { GeoPosition } from '../foundation/links/outsideLinks';
import { positionText } from '../foundation/links/position';
import { colors, radius, SCREEN_X, tabularDigits, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { haptics } from '../platform/haptics';
import { type MapHandle, MapView } from '../platform/MapView';
import { geocode, geocodeQuery, type GeocodeResult } from './placesClient';
import { lookupTable } from '../foundation/texts/lookupTable';

type Props = {
  visible: boolean;
  /** Initial centre of the map. */
  initial: GeoPosition;
  /** `initial` is a pin that somebody has set, not a guess. */
  hasExplicitGps?: boolean;
  /** An address to search for at the start, unless `hasExplicitGps` is set. */
  initialQuery?: string;
  title?: string;
  onClose: () => void;
  /** The address is empty if none is known for exactly this place. */
  onPick: (lat: number, lng: number, address: string) => void;
};

const PRECISION: Record<string, string> = lookupTable({
  ROOFTOP: 'Exact building',
  RANGE_INTERPOLATED: 'Street level',
  GEOMETRIC_CENTER: 'Area centre',
  APPROXIMATE: 'Approximate',
});

/** Pause before the address is looked up, because users often move the map again at once. */
const LOOKUP_PAUSE_MS = 450;

/** A map under a fixed pin, to choose the exact position of a door. */
export const AddressPinModal = ({ visible, onClose, ...picker }: Props) => (
  <Modal visible={visible} animationType="slide" onRequestClose={onClose}>
    <PinPicker {...picker} onClose={onClose} />
  </Modal>
);

function PinPicker({
  initial,
  hasExplicitGps = false,
  initialQuery = '',
  title = 'Pin the drop location',
  onClose,
  onPick,
}: Omit<Props, 'visible'>) {
  const insets = useInsets();
  const map = useRef<MapHandle>(null);
  const [centre, setCentre] = useState(initial);
  /** The last place whose address is known. The pin may have moved since. */
  const [found, setFound] = useState<GeocodeResult | null>(null);
  const [query, setQuery] = useState(initialQuery);
  /** The text that is being searched for. */
  const [searchedText, setSearchedText] = useState(
    !hasExplicitGps && initialQuery.trim().length > 6 ? initialQuery : null,
  );
  const [error, setError] = useState('');
  /** The map is moving, so `centre` is out of date. */
  const [isMoving, setMoving] = useState(false);
  const { lat, lng } = centre;
  const placeAtPin = !isMoving && found && positionText(found) === positionText(centre) ? found : null;
  const hasAddress = placeAtPin !== null;
  const isSearching = searchedText !== null;
  /** `centre` is not the chosen place yet, because the map is moving or will move to the search result. */
  const willMove = isMoving || isSearching;
  const pauseMs = positionText(centre) === positionText(initial) ? 0 : LOOKUP_PAUSE_MS;

  useEffect(() => {
    if (hasAddress || isSearching || isMoving) return undefined;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const answer = await geocode({ lat, lng });
      if (isCurrent) setFound({ address: '', precision: '', ...answer, lat, lng });
    }, pauseMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [lat, lng, hasAddress, isSearching, isMoving, pauseMs]);

  useEffect(() => {
    if (searchedText === null) return undefined;
    let isCurrent = true;
    void geocode({ q: geocodeQuery(searchedText) }).then((place) => {
      if (!isCurrent) return;
      setSearchedText(null);
      if (!place) return setError('Address not found — move the map to the spot instead.');
      haptics.light();
      setFound(place);
      setCentre(place);
      map.current?.goTo(place, 0.006);
    });
    return () => {
      isCurrent = false;
    };
  }, [searchedText]);

  const search = (): void => {
    if (isSearching || query.trim().length < 3) return;
    setError('');
    setSearchedText(query);
  };

  return (
    <View style={[styles.page, { paddingTop: insets.top }]}>
      <View style={styles.head}>
        <IconButton icon="x" label="Close" size={40} onPress={onClose} />
        <Text accessibilityRole="header" numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <View style={{ width: 40 }} />
      </View>
      <View style={styles.search}>
        <Icon name="search" size={17} color={colors.textFaint} />
        <TextInput
          accessibilityLabel="Search a place"
          value={query}
          onChangeText={setQuery}
          onSubmitEditing={search}
          placeholder="Building, area, landmark…"
          placeholderTextColor={colors.textFaint}
          returnKeyType="search"
          autoCorrect={false}
          style={styles.input}
        />
        <SoftButton
          text="Find"
          color={colors.white}
          background={colors.primary}
          busy={isSearching}
          onPress={search}
          style={styles.find}
        />
      </View>
      <InlineError text={error} style={styles.error} />
      <View style={styles.map}>
        <MapView
          ref={map}
          start={initial}
          span={0.01}
          tileUrl={MAP_TILES_URL}
          showsMe
          onMove={() => setMoving(true)}
          onRest={(place) => {
            setMoving(false);
            setCentre(place);
            // The user has dragged the map. Drop a running search, because its result would move the map away again.
            if (positionText(place) !== positionText(centre)) setSearchedText(null);
          }}
          style={StyleSheet.absoluteFill}
        />
        <View style={styles.pin}>
          <View style={styles.shadow} />
          <Icon name="map-marker" set="mci" size={PIN} color={colors.danger} />
        </View>
      </View>
      <BottomBar style={styles.foot}>
        <View style={styles.place}>
          {placeAtPin ? (
            <Icon name="map-pin" size={18} color={colors.coGreenStrong} />
          ) : (
            <ActivityIndicator size="small" color={colors.coGreenStrong} />
          )}
          <View style={styles.texts}>
            <Text accessibilityLiveRegion="polite" numberOfLines={2} style={styles.address}>
              {placeAtPin ? placeAtPin.address || 'Move the map to the exact drop point' : 'Reading address…'}
            </Text>
            <Text numberOfLines={1} style={styles.spot}>
              {positionText(centre)}
              {!!placeAtPin?.precision && ` · ${PRECISION[placeAtPin.precision] ?? placeAtPin.precision}`}
            </Text>
          </View>
        </View>
        <BigButton
          icon="check"
          text="Use this location"
          color={colors.coGreenStrong}
          disabled={willMove}
          onPress={() => {
            haptics.success();
            onPick(lat, lng, placeAtPin?.address ?? '');
          }}
        />
      </BottomBar>
    </View>
  );
}

const PIN = 46;

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.surface },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 12, paddingVertical: 8 },
  title: { flex: 1, textAlign: 'center', ...type.title, color: colors.text },
  search: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 48,
    marginHorizontal: SCREEN_X,
    marginBottom: 10,
    paddingLeft: 14,
    paddingRight: 4,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: radius.sm,
  },
  input: { flex: 1, minWidth: 0, alignSelf: 'stretch', ...type.text, color: colors.text, ...noFocusRing },
  find: { borderRadius: radius.field },
  error: {
    marginHorizontal: SCREEN_X,
    marginBottom: 10,
  },
  map: { flex: 1, backgroundColor: colors.surfaceMuted },
  // The tip of the pin is at the centre of the map.
  pin: {
    pointerEvents: 'none',
    position: 'absolute',
    left: '50%',
    top: '50%',
    width: PIN,
    marginLeft: -PIN / 2,
    marginTop: (-PIN * 22) / 24,
    alignItems: 'center',
  },
  shadow: {
    position: 'absolute',
    top: (PIN * 22) / 24 - 3,
    width: 14,
    height: 6,
    borderRadius: 7,
    backgroundColor: colors.backdrop,
  },
  foot: { gap: 12, paddingHorizontal: SCREEN_X, paddingTop: 12 },
  place: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 58 },
  texts: { flex: 1, gap: 2 },
  address: { ...type.name, color: colors.text },
  spot: { ...tabularDigits, ...type.label, color: colors.textMuted },
});
