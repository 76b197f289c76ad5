import type { LatLngBoundsLiteral, Map as Leaflet, Marker, Polyline } from 'leaflet';
import {
  createContext,
  useContext,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { StyleSheet, View } from 'react-native';
import { GLIDE_MS, remainingGlide, SHORTEST_GLIDE } from './glide';
import type * as LeafletFile from './leaflet';
import type { MapCircleProps, MapLineProps, MapMarkerProps, MapViewProps } from './MapView';
import {
  boundsAround,
  boundsOfPlaces,
  limitInsets,
  type MapBounds,
  type Place,
  snapToTarget,
} from './mapBounds';

type OpenMap = { map: Leaflet; leaflet: typeof LeafletFile };

const OpenMapContext = createContext<OpenMap | null>(null);

const bounds = ({ south, west, north, east }: MapBounds): LatLngBoundsLiteral => [
  [south, west],
  [north, east],
];

const loadLeaflet = () => import('./leaflet');

/** Longer than any zoom animation, such as that of the mouse wheel. */
const ZOOM_MS = 1000;

const inBrowser = typeof document !== 'undefined';
const restListeners = new Set<(centre: Place) => void>();

/** For tests, which draw no maps: reports a new centre as if somebody had dragged the map. */
export function simulateMapDrag(centre: Place): void {
  for (const rest of [...restListeners]) rest(centre);
}

export function MapView({ ref, start, span, tileUrl, onMove, onRest, style, children }: MapViewProps) {
  const box = useRef<HTMLDivElement>(null);
  const target = useRef(start);
  const map = useRef<Leaflet>(null);
  /** The latest move that was asked for before the map was created. */
  const pendingMove = useRef<(map: Leaflet) => void>(null);
  const [openMap, setOpenMap] = useState<OpenMap | null>(null);
  const rest = useEffectEvent((centre: Place, height: number) =>
    onRest?.(snapToTarget(centre, target.current, height)),
  );
  const move = useEffectEvent(() => onMove?.());
  const open = useEffectEvent((leaflet: OpenMap['leaflet'], element: HTMLElement): OpenMap => {
    const opened = leaflet.map(element, { zoomControl: false, attributionControl: false });
    opened.fitBounds(bounds(boundsAround(start, span)));
    leaflet.tileLayer(tileUrl, { maxZoom: 19 }).addTo(opened);
    opened.on('movestart', move);
    opened.on('moveend', () => {
      const sight = opened.getBounds();
      const { lat, lng } = opened.getCenter();
      rest({ lat, lng }, sight.getNorth() - sight.getSouth());
    });
    map.current = opened;
    pendingMove.current?.(opened);
    return { map: opened, leaflet };
  });

  useEffect(() => {
    if (!inBrowser) {
      const hear = (centre: Place): void => rest(centre, 0);
      restListeners.add(hear);
      return () => {
        restListeners.delete(hear);
      };
    }
    let opened: OpenMap | undefined;
    let isGone = false;
    const watch = new ResizeObserver(() => opened?.map.invalidateSize());
    void loadLeaflet().then((leaflet) => {
      const element = box.current;
      if (isGone || !element) return;
      opened = open(leaflet, element);
      watch.observe(element);
      setOpenMap(opened);
    });
    return () => {
      isGone = true;
      watch.disconnect();
      const removed = opened?.map.off('movestart').off('moveend');
      // Removed later, because a zoom animation that is still running would fail on a removed map.
      if (removed) setTimeout(() => removed.remove(), ZOOM_MS);
    };
  }, []);

  useImperativeHandle(ref, () => {
    const whenReady = (move: (map: Leaflet) => void): void => {
      if (map.current) move(map.current);
      else pendingMove.current = move;
    };
    return {
      goTo(place, span) {
        target.current = place;
        whenReady((there) => there.flyToBounds(bounds(boundsAround(place, span)), { duration: 0.5 }));
        if (!inBrowser) simulateMapDrag(place);
      },
      showAll(places, edges, around) {
        whenReady((there) => {
          const { x: width, y: height } = there.getSize();
          const { top, right, bottom, left } = limitInsets(edges, { width, height });
          there.flyToBounds(bounds(boundsOfPlaces(places, around)), {
            paddingTopLeft: [left, top],
            paddingBottomRight: [right, bottom],
            duration: 0.5,
          });
        });
      },
    };
  }, []);

  return (
    <View style={[styles.map, style]}>
      {inBrowser && <div ref={box} style={FILL} />}
      {(openMap || !inBrowser) && <OpenMapContext value={openMap}>{children}</OpenMapContext>}
    </View>
  );
}

/** Builds the bubble from text nodes, because Leaflet would parse a string as HTML. */
function popupOf(title: string, text = ''): HTMLElement {
  const popup = document.createElement('div');
  const heading = document.createElement('b');
  heading.textContent = title;
  popup.append(heading);
  if (text) popup.append(document.createElement('br'), text);
  return popup;
}

/**
 * Aligns a marker's content with its position. Leaflet's icon and this box have no size, and the content
 * overflows them. With a CSS transform instead, each marker would need two layers, which with a hundred markers
 * takes most of a frame.
 */
function alignedBox(onLowerEdge: boolean): HTMLElement {
  const box = document.createElement('div');
  Object.assign(box.style, {
    display: 'grid',
    gridTemplateColumns: 'max-content',
    height: 0,
    justifyContent: 'center',
    alignContent: onLowerEdge ? 'end' : 'center',
  });
  return box;
}

export function MapMarker({
  ref,
  at,
  title,
  text,
  isPin = false,
  level = 1,
  opacity = 1,
  onPress,
  children,
}: MapMarkerProps) {
  const openMap = useContext(OpenMapContext);
  const [element] = useState(() => (inBrowser ? alignedBox(isPin) : null));
  const marker = useRef<Marker>(null);
  const press = useEffectEvent(() => onPress?.());
  const { lat, lng } = at;
  const create = useEffectEvent(({ map, leaflet }: OpenMap, html: HTMLElement): Marker => {
    const icon = leaflet.divIcon({
      html,
      className: '',
      iconSize: [0, 0],
      popupAnchor: [0, isPin ? -44 : -10],
    });
    return leaflet.marker([lat, lng], { icon }).addTo(map).on('click', press);
  });
  useEffect(() => {
    if (!openMap || !element) return undefined;
    const created = create(openMap, element);
    marker.current = created;
    return () => {
      created.remove();
    };
  }, [openMap, element]);

  /** Distance in pixels and start time of the last animation. */
  const lastGlide = useRef({ way: { x: 0, y: 0 }, at: -Infinity });
  const moveTo = (place: Place): void => {
    const icon = marker.current?.getElement();
    if (!openMap || !element || !icon) return;
    const { map, leaflet } = openMap;
    // Do not call `setLatLng`, because it also changes the marker's z-index, and the browser would paint all markers
    // again.
    Object.assign(marker.current!.getLatLng(), { lat: place.lat, lng: place.lng });
    const from = leaflet.DomUtil.getPosition(icon);
    const to = map.latLngToLayerPoint(place);
    if (from.equals(to)) return;
    leaflet.DomUtil.setPosition(icon, to);
    const remaining = remainingGlide(performance.now() - lastGlide.current.at);
    const distance = {
      x: from.x - to.x + lastGlide.current.way.x * remaining,
      y: from.y - to.y + lastGlide.current.way.y * remaining,
    };
    if (Math.hypot(distance.x, distance.y) < SHORTEST_GLIDE) return;
    lastGlide.current = { way: distance, at: performance.now() };
    // The icon already has its new position. Only its content is animated from the old one, which the browser
    // does without JavaScript.
    element.animate([{ transform: `translate(${distance.x}px, ${distance.y}px)` }, { transform: 'none' }], {
      duration: GLIDE_MS,
      easing: 'cubic-bezier(0.5, 1, 0.89, 1)',
    });
  };
  useImperativeHandle(ref, () => ({ moveTo }));
  const moveNow = useEffectEvent(moveTo);
  useEffect(() => moveNow({ lat, lng }), [lat, lng]);

  useEffect(() => {
    if (openMap) marker.current?.setZIndexOffset(level * 1000).setOpacity(opacity);
  }, [openMap, level, opacity]);
  useEffect(() => {
    if (!openMap || !title) return undefined;
    const titled = marker.current?.bindPopup(popupOf(title, text));
    titled?.getElement()?.setAttribute('aria-label', title);
    return () => {
      titled?.unbindPopup();
    };
  }, [openMap, title, text]);

  return element ? createPortal(children, element) : children;
}

export function MapLine({ through, color, width = 5 }: MapLineProps) {
  const openMap = useContext(OpenMapContext);
  const line = useRef<Polyline>(null);
  useEffect(() => {
    const created = openMap?.leaflet.polyline([]).addTo(openMap.map);
    line.current = created ?? null;
    return () => {
      created?.remove();
    };
  }, [openMap]);
  useEffect(() => {
    line.current?.setStyle({ color, weight: width }).setLatLngs(through);
  }, [through, color, width]);
  return null;
}

export function MapCircle({ around: { lat, lng }, metres, color, fill }: MapCircleProps) {
  const openMap = useContext(OpenMapContext);
  useEffect(() => {
    const look = { color, weight: 1, fillColor: fill, fillOpacity: 1 };
    const circle = openMap?.leaflet.circle([lat, lng], { radius: metres, ...look }).addTo(openMap.map);
    return () => {
      circle?.remove();
    };
  }, [openMap, lat, lng, metres, color, fill]);
  return null;
}

const FILL = { position: 'absolute', inset: 0 } as const;
const styles = StyleSheet.create({ map: { overflow: 'hidden', zIndex: 0 } });
