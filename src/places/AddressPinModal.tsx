import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { MAP_PICTURES } from '../foundation/config';
import { noFocusRing, PANEL_BORDER } from '../foundation/look/formStyles';
import { BigButton } from '../foundation/kit/BigButton';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import { Problem } from '../foundation/kit/Problem';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { TextInput } from '../foundation/kit/TextInput';
import type { Position } from '../foundation/links/outsideLinks';
import { spotOf } from '../foundation/links/position';
import { colors, evenDigits, radius, SCREEN_X, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { haptics } from '../platform/haptics';
import { type MapHandle, MapView } from '../platform/MapView';
import { geocode, geocodeQuery, type GeocodeResult } from './placesClient';
import { wordTable } from '../foundation/texts/wordTable';

type Props = {
  visible: boolean;
  /** Where the map opens. */
  initial: Position;
  /** That is a real pin, not a guess. */
  hasExplicitGps?: boolean;
  /** Looked for when there is no real pin. */
  initialQuery?: string;
  title?: string;
  onClose: () => void;
  /** The address is empty when none is known for that very place. */
  onPick: (lat: number, lng: number, address: string) => void;
};

const PRECISION: Record<string, string> = wordTable({
  ROOFTOP: 'Exact building',
  RANGE_INTERPOLATED: 'Street level',
  GEOMETRIC_CENTER: 'Area centre',
  APPROXIMATE: 'Approximate',
});

/** A finger often moves the map again at once. */
const REST_MS = 450;

/** A map that is moved under a fixed pin, to tell the exact point of a door. */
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
  /** The last place that was looked up, which the pin may have left since. */
  const [found, setFound] = useState<GeocodeResult | null>(null);
  const [query, setQuery] = useState(initialQuery);
  /** The text that is being looked for. */
  const [sought, setSought] = useState(
    !hasExplicitGps && initialQuery.trim().length > 6 ? initialQuery : null,
  );
  const [error, setError] = useState('');
  /** The pin is not where the map was last at rest. */
  const [isMoving, setMoving] = useState(false);
  const { lat, lng } = centre;
  const here = !isMoving && found && spotOf(found) === spotOf(centre) ? found : null;
  const isKnown = here !== null;
  const isSearching = sought !== null;
  /** The map is still to go to the place that is meant. */
  const isUnsettled = isMoving || isSearching;
  const wait = spotOf(centre) === spotOf(initial) ? 0 : REST_MS;

  useEffect(() => {
    if (isKnown || isSearching || isMoving) return undefined;
    let wanted = true;
    const timer = setTimeout(async () => {
      const answer = await geocode({ lat, lng });
      if (wanted) setFound({ address: '', precision: '', ...answer, lat, lng });
    }, wait);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [lat, lng, isKnown, isSearching, isMoving, wait]);

  useEffect(() => {
    if (sought === null) return undefined;
    let wanted = true;
    void geocode({ q: geocodeQuery(sought) }).then((place) => {
      if (!wanted) return;
      setSought(null);
      if (!place) return setError('Address not found — move the map to the spot instead.');
      haptics.light();
      setFound(place);
      setCentre(place);
      map.current?.goTo(place, 0.006);
    });
    return () => {
      wanted = false;
    };
  }, [sought]);

  const search = (): void => {
    if (isSearching || query.trim().length < 3) return;
    setError('');
    setSought(query);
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
      <Problem text={error} style={styles.error} />
      <View style={styles.map}>
        <MapView
          ref={map}
          start={initial}
          span={0.01}
          pictures={MAP_PICTURES}
          showsMe
          onMove={() => setMoving(true)}
          onRest={(place) => {
            setMoving(false);
            setCentre(place);
            // Whoever moves the map himself knows better than the search, which would take it away again.
            if (spotOf(place) !== spotOf(centre)) setSought(null);
          }}
          style={StyleSheet.absoluteFill}
        />
        <View style={styles.pin}>
          <View style={styles.shadow} />
          <Icon name="map-marker" set="mci" size={PIN} color={colors.danger} />
        </View>
      </View>
      <View style={[styles.foot, { paddingBottom: Math.max(12, insets.bottom) }]}>
        <View style={styles.place}>
          {here ? (
            <Icon name="map-pin" size={18} color={colors.coGreenStrong} />
          ) : (
            <ActivityIndicator size="small" color={colors.coGreenStrong} />
          )}
          <View style={styles.texts}>
            <Text accessibilityLiveRegion="polite" numberOfLines={2} style={styles.address}>
              {here ? here.address || 'Move the map to the exact drop point' : 'Reading address…'}
            </Text>
            <Text numberOfLines={1} style={styles.spot}>
              {spotOf(centre)}
              {!!here?.precision && ` · ${PRECISION[here.precision] ?? here.precision}`}
            </Text>
          </View>
        </View>
        <BigButton
          icon="check"
          text="Use this location"
          color={colors.coGreenStrong}
          disabled={isUnsettled}
          onPress={() => {
            haptics.success();
            onPick(lat, lng, here?.address ?? '');
          }}
        />
      </View>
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
  // The pin's tip stands on the map's middle.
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
    backgroundColor: colors.veil,
  },
  foot: { gap: 12, paddingHorizontal: SCREEN_X, paddingTop: 12 },
  place: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 58 },
  texts: { flex: 1, gap: 2 },
  address: { ...type.name, color: colors.text },
  spot: { ...evenDigits, ...type.label, color: colors.textMuted },
});
