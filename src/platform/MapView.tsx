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
import { glideBetween, SHORTEST_GLIDE } from './glide';
import {
  boundsOfPlaces,
  limitInsets,
  type MapBounds,
  type MapInsets,
  type Place,
  snapToTarget,
} from './mapBounds';
import { hasNativeModule, nativeLibrary } from './nativeLibrary';

const MODULE = 'RNMapsAirModule';
const Maps = nativeLibrary<typeof Library>([MODULE], () => require('react-native-maps'));

export type MapHandle = {
  /** Moves the map to a place. `span` is the visible height and width in degrees. */
  goTo(place: Place, span: number): void;
  /** Moves the map to show all the places, with `span` degrees around each. `edges` are covered by other views. */
  showAll(places: Place[], edges: MapInsets, span?: number): void;
};

export type MapViewProps = {
  ref?: Ref<MapHandle>;
  /** Initial centre of the map. `span` is the visible height and width in degrees. */
  start: Place;
  span: number;
  /** URL template of the browser's map tiles, with {z}, {x} and {y}. Phones have maps of their own. */
  tileUrl: string;
  /** Shows the phone's position and a button that moves the map there, if location access is allowed. */
  showsMe?: boolean;
  /** Hides the names of shops and stations, for maps with markers of their own. */
  hidesPlaceNames?: boolean;
  /** Called when the map begins to move, by a finger or by an animation. */
  onMove?: () => void;
  /** Called with the map's centre each time that it stops moving. */
  onRest?: (centre: Place) => void;
  style?: StyleProp<ViewStyle>;
  /** Markers and lines. */
  children?: ReactNode;
};

const point = ({ lat, lng }: Place) => ({ latitude: lat, longitude: lng });
const cornersOf = ({ south, west, north, east }: MapBounds) => [
  { latitude: south, longitude: west },
  { latitude: north, longitude: east },
];

const WITHOUT_NAMES = [
  { featureType: 'poi', elementType: 'labels', stylers: [{ visibility: 'off' }] },
  { featureType: 'transit', elementType: 'labels.icon', stylers: [{ visibility: 'off' }] },
];

/** Degrees of latitude per point of the screen, on the surrounding map. */
const DegreesPerPoint = createContext<RefObject<number>>({ current: 0 });

/**
 * A map that can be dragged and zoomed. It cannot be tilted, because a pin that is drawn over its middle would then
 * not point to its centre.
 */
export function MapView({
  ref,
  start,
  span,
  showsMe = false,
  hidesPlaceNames = false,
  onMove,
  onRest,
  style,
  children,
}: MapViewProps) {
  const map = useRef<NativeMap>(null);
  const size = useRef({ width: 0, height: 0 });
  const degreesPerPoint = useRef(0);
  const target = useRef(start);
  const isReady = useRef(false);
  /** The latest move that was requested before the map was ready. The native map would silently ignore it then. */
  const pendingMove = useRef<(() => void) | null>(null);

  useImperativeHandle(ref, () => {
    const whenReady = (move: () => void): void => {
      if (isReady.current) move();
      else pendingMove.current = move;
    };
    return {
      goTo(place, span) {
        target.current = place;
        const region = { ...point(place), latitudeDelta: span, longitudeDelta: span };
        whenReady(() => map.current?.animateToRegion(region, 500));
      },
      showAll(places, edges, around) {
        whenReady(() =>
          map.current?.fitToCoordinates(cornersOf(boundsOfPlaces(places, around)), {
            edgePadding: limitInsets(edges, size.current),
            animated: true,
          }),
        );
      },
    };
  }, []);

  if (!hasNativeModule(MODULE)) return <View style={style} />;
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
      customMapStyle={hidesPlaceNames ? WITHOUT_NAMES : undefined}
      onLayout={({ nativeEvent }) => {
        size.current = nativeEvent.layout;
        if (!degreesPerPoint.current) degreesPerPoint.current = span / size.current.height;
      }}
      onMapReady={() => {
        isReady.current = true;
        pendingMove.current?.();
        // `onMapReady` is called again if the map was taken out of the window, and must not repeat the move.
        pendingMove.current = null;
      }}
      onRegionChangeStart={() => onMove?.()}
      onRegionChangeComplete={({ latitude, longitude, latitudeDelta }) => {
        degreesPerPoint.current = latitudeDelta / size.current.height;
        onRest?.(snapToTarget({ lat: latitude, lng: longitude }, target.current, latitudeDelta));
      }}
    >
      <DegreesPerPoint value={degreesPerPoint}>{children}</DegreesPerPoint>
    </Maps.default>
  );
}

export type MarkerHandle = {
  /** Moves the marker without rendering it again. */
  moveTo(place: Place): void;
};

export type MapMarkerProps = {
  ref?: Ref<MarkerHandle>;
  /** Position of the marker. When this changes, the marker glides there. */
  at: Place;
  /** Title and text of the bubble that opens when the marker is tapped. */
  title?: string;
  text?: string;
  /** Puts the marker's lower edge on the position, as for a pin, instead of its centre. */
  isPin?: boolean;
  /** Markers with a higher number lie on top. */
  level?: number;
  opacity?: number;
  onPress?: () => void;
  /**
   * Key of everything that the drawing depends on. The map shows a bitmap of the marker, which is updated only
   * when this changes.
   */
  drawingKey: string;
  children: ReactNode;
};

/** Time for texts and icons to be drawn before the bitmap is final. */
const DRAWING_MS = 700;

export function MapMarker({
  ref,
  at,
  title,
  text,
  isPin = false,
  level = 1,
  opacity = 1,
  onPress,
  drawingKey,
  children,
}: MapMarkerProps) {
  const [bitmapLook, setBitmapLook] = useState<string | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setBitmapLook(drawingKey), DRAWING_MS);
    return () => clearTimeout(timer);
  }, [drawingKey]);

  const marker = useRef<NativeMarker>(null);
  const [initial] = useState(at);
  const shownAt = useRef(at);
  const { lat, lng } = at;
  const stop = useRef(() => {});
  const degreesPerPoint = useContext(DegreesPerPoint);
  const moveTo = (to: Place): void => {
    const from = shownAt.current;
    const show = (place: Place): void => {
      shownAt.current = place;
      marker.current?.setCoordinates(point(place));
    };
    stop.current();
    const distance = Math.hypot(to.lat - from.lat, to.lng - from.lng);
    if (distance >= SHORTEST_GLIDE * degreesPerPoint.current) stop.current = glideBetween(from, to, show);
    else if (distance) show(to);
  };
  useImperativeHandle(ref, () => ({ moveTo }));
  const moveNow = useEffectEvent(moveTo);
  useEffect(() => moveNow({ lat, lng }), [lat, lng]);
  useEffect(() => () => stop.current(), []);

  return (
    <Maps.Marker
      ref={marker}
      coordinate={point(initial)}
      title={title}
      description={text}
      anchor={{ x: 0.5, y: isPin ? 1 : 0.5 }}
      zIndex={level}
      opacity={opacity}
      tracksViewChanges={bitmapLook !== drawingKey}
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
