import {
  createContext,
  type ReactNode,
  type Ref,
  type RefObject,
  useContext,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import type NativeMap from 'react-native-maps';
import type * as Library from 'react-native-maps';
import type { MapMarker as NativeMarker } from 'react-native-maps';
import { glide, LEAST_WAY } from './glide';
import { type Edges, edgesWithin, type Place, restingAt, type Sight, sightOf } from './mapSight';
import { hasLibrary, nativeLibrary } from './nativeLibrary';

const MODULE = 'RNMapsAirModule';
const Maps = nativeLibrary<typeof Library>([MODULE], () => require('react-native-maps'));

export type MapHandle = {
  /** Glides to a place, with so many degrees each way in sight. */
  goTo(place: Place, span: number): void;
  /** Brings all the places into sight, clear of what lies over the edges, with so many degrees around each. */
  fit(places: Place[], edges: Edges, span?: number): void;
};

export type MapViewProps = {
  ref?: Ref<MapHandle>;
  /** Where the map opens, with so many degrees each way in sight. */
  start: Place;
  span: number;
  /** The address of the browser's map pictures, with {z}, {x} and {y} in it. A phone's map brings its own. */
  pictures: string;
  /** The phone's own place, and a button that goes there, once the person has allowed it. */
  showsMe?: boolean;
  /** Without the names of other people's shops and stations, on maps that have their own markers. */
  plain?: boolean;
  /** The map begins to move, by a finger or by itself. */
  onMove?: () => void;
  /** Hears of the map's middle each time it comes to rest. */
  onRest?: (centre: Place) => void;
  style?: StyleProp<ViewStyle>;
  /** Markers and lines. */
  children?: ReactNode;
};

const point = ({ lat, lng }: Place) => ({ latitude: lat, longitude: lng });
const corners = ({ south, west, north, east }: Sight) => [
  { latitude: south, longitude: west },
  { latitude: north, longitude: east },
];

const WITHOUT_NAMES = [
  { featureType: 'poi', elementType: 'labels', stylers: [{ visibility: 'off' }] },
  { featureType: 'transit', elementType: 'labels.icon', stylers: [{ visibility: 'off' }] },
];

/** How many degrees a dot of the map around is high. */
const DotAround = createContext<RefObject<number>>({ current: 0 });

/** A map that is moved by finger. It never tilts: then its middle would not be where a pin points. */
export function MapView({
  ref,
  start,
  span,
  showsMe = false,
  plain = false,
  onMove,
  onRest,
  style,
  children,
}: MapViewProps) {
  const map = useRef<NativeMap>(null);
  const size = useRef({ width: 0, height: 0 });
  const dot = useRef(0);
  const sentTo = useRef(start);
  const isReady = useRef(false);
  /** The map takes no orders until it stands, and says nothing of them. */
  const order = useRef<(() => void) | null>(null);

  useImperativeHandle(ref, () => {
    const give = (move: () => void): void => {
      if (isReady.current) move();
      else order.current = move;
    };
    return {
      goTo(place, span) {
        sentTo.current = place;
        const region = { ...point(place), latitudeDelta: span, longitudeDelta: span };
        give(() => map.current?.animateToRegion(region, 500));
      },
      fit(places, edges, around) {
        give(() =>
          map.current?.fitToCoordinates(corners(sightOf(places, around)), {
            edgePadding: edgesWithin(edges, size.current),
            animated: true,
          }),
        );
      },
    };
  }, []);

  if (!hasLibrary(MODULE)) return <View style={style} />;
  return (
    <Maps.default
      ref={map}
      provider="google"
      style={style}
      initialRegion={{ ...point(start), latitudeDelta: span, longitudeDelta: span }}
      showsUserLocation={showsMe}
      showsMyLocationButton={showsMe}
      pitchEnabled={false}
      toolbarEnabled={false}
      customMapStyle={plain ? WITHOUT_NAMES : undefined}
      onLayout={({ nativeEvent }) => {
        size.current = nativeEvent.layout;
        if (!dot.current) dot.current = span / size.current.height;
      }}
      onMapReady={() => {
        isReady.current = true;
        order.current?.();
        // A phone's map says this again each time that its page comes back.
        order.current = null;
      }}
      onRegionChangeStart={() => onMove?.()}
      onRegionChangeComplete={({ latitude, longitude, latitudeDelta }) => {
        dot.current = latitudeDelta / size.current.height;
        onRest?.(restingAt({ lat: latitude, lng: longitude }, sentTo.current, latitudeDelta));
      }}
    >
      <DotAround value={dot}>{children}</DotAround>
    </Maps.default>
  );
}

export type MarkerHandle = {
  /** Leads the marker on without drawing it anew. */
  moveTo(place: Place): void;
};

export type MapMarkerProps = {
  ref?: Ref<MarkerHandle>;
  /** Where it stands. When that changes, it glides there. */
  at: Place;
  /** Opens above the marker when it is tapped, with a text below it. */
  title?: string;
  text?: string;
  /** Stands with its foot on the place, otherwise with its middle. */
  stands?: boolean;
  /** Markers with a higher number lie on top. */
  level?: number;
  /** Lets the map shine through: 1 not at all, 0 all of it. */
  opacity?: number;
  onPress?: () => void;
  /** Everything that the drawing depends on: the map keeps a picture of it until this changes. */
  look: string;
  children: ReactNode;
};

/** Long enough for texts and icons to be drawn. */
const DRAWING_MS = 700;

export function MapMarker({
  ref,
  at,
  title,
  text,
  stands = false,
  level = 1,
  opacity = 1,
  onPress,
  look,
  children,
}: MapMarkerProps) {
  const [drawn, setDrawn] = useState<string | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setDrawn(look), DRAWING_MS);
    return () => clearTimeout(timer);
  }, [look]);

  const marker = useRef<NativeMarker>(null);
  const [first] = useState(at);
  const shownAt = useRef(at);
  const { lat, lng } = at;
  const stop = useRef(() => {});
  const dot = useContext(DotAround);
  const moveTo = (to: Place): void => {
    const from = shownAt.current;
    const put = (place: Place): void => {
      shownAt.current = place;
      marker.current?.setCoordinates(point(place));
    };
    stop.current();
    const way = Math.hypot(to.lat - from.lat, to.lng - from.lng);
    if (way >= LEAST_WAY * dot.current) stop.current = glide(from, to, put);
    else if (way) put(to);
  };
  useImperativeHandle(ref, () => ({ moveTo }));
  const moveNow = useEffectEvent(moveTo);
  useEffect(() => moveNow({ lat, lng }), [lat, lng]);
  useEffect(() => () => stop.current(), []);

  return (
    <Maps.Marker
      ref={marker}
      coordinate={point(first)}
      title={title}
      description={text}
      anchor={{ x: 0.5, y: stands ? 1 : 0.5 }}
      zIndex={level}
      opacity={opacity}
      tracksViewChanges={drawn !== look}
      onPress={onPress}
    >
      {children}
    </Maps.Marker>
  );
}

export type MapLineProps = { through: Place[]; color: string; width?: number; level?: number };

export const MapLine = ({ through, color, width = 5, level = 0 }: MapLineProps) => (
  <Maps.Polyline coordinates={through.map(point)} strokeColor={color} strokeWidth={width} zIndex={level} />
);

export type MapCircleProps = { around: Place; metres: number; color: string; fill: string };

export const MapCircle = ({ around, metres, color, fill }: MapCircleProps) => (
  <Maps.Circle center={point(around)} radius={metres} strokeColor={color} strokeWidth={1} fillColor={fill} />
);
