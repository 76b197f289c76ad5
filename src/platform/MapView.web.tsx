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
import { GLIDE_MS, glideLeft, LEAST_WAY } from './glide';
import type * as LeafletFile from './leaflet';
import type { MapCircleProps, MapLineProps, MapMarkerProps, MapViewProps } from './MapView';
import { edgesWithin, type Place, restingAt, type Sight, sightAround, sightOf } from './mapSight';

type Drawing = { map: Leaflet; leaflet: typeof LeafletFile };

const DrawingAround = createContext<Drawing | null>(null);

const bounds = ({ south, west, north, east }: Sight): LatLngBoundsLiteral => [
  [south, west],
  [north, east],
];

const loadLeaflet = () => import('./leaflet');

/** As long as a turn of the mouse's wheel moves the map. */
const ZOOM_MS = 1000;

const inBrowser = typeof document !== 'undefined';
const resting = new Set<(centre: Place) => void>();

/** Moves the maps on the screen as a finger would, for tests, which draw none. */
export function moveMaps(centre: Place): void {
  for (const rest of [...resting]) rest(centre);
}

export function MapView({ ref, start, span, pictures, onMove, onRest, style, children }: MapViewProps) {
  const box = useRef<HTMLDivElement>(null);
  const sentTo = useRef(start);
  const map = useRef<Leaflet>(null);
  /** Given before the map was there. */
  const order = useRef<(map: Leaflet) => void>(null);
  const [drawing, setDrawing] = useState<Drawing | null>(null);
  const rest = useEffectEvent((centre: Place, height: number) =>
    onRest?.(restingAt(centre, sentTo.current, height)),
  );
  const move = useEffectEvent(() => onMove?.());
  const open = useEffectEvent((leaflet: Drawing['leaflet'], element: HTMLElement): Drawing => {
    const opened = leaflet.map(element, { zoomControl: false, attributionControl: false });
    opened.fitBounds(bounds(sightAround(start, span)));
    leaflet.tileLayer(pictures, { maxZoom: 19 }).addTo(opened);
    opened.on('movestart', move);
    opened.on('moveend', () => {
      const sight = opened.getBounds();
      const { lat, lng } = opened.getCenter();
      rest({ lat, lng }, sight.getNorth() - sight.getSouth());
    });
    map.current = opened;
    order.current?.(opened);
    return { map: opened, leaflet };
  });

  useEffect(() => {
    if (!inBrowser) {
      const hear = (centre: Place): void => rest(centre, 0);
      resting.add(hear);
      return () => {
        resting.delete(hear);
      };
    }
    let opened: Drawing | undefined;
    let isGone = false;
    const watch = new ResizeObserver(() => opened?.map.invalidateSize());
    void loadLeaflet().then((leaflet) => {
      const element = box.current;
      if (isGone || !element) return;
      opened = open(leaflet, element);
      watch.observe(element);
      setDrawing(opened);
    });
    return () => {
      isGone = true;
      watch.disconnect();
      const left = opened?.map.off('movestart').off('moveend');
      // A zoom that has begun fails on a map that is gone.
      if (left) setTimeout(() => left.remove(), ZOOM_MS);
    };
  }, []);

  useImperativeHandle(ref, () => {
    const give = (move: (map: Leaflet) => void): void => {
      if (map.current) move(map.current);
      else order.current = move;
    };
    return {
      goTo(place, span) {
        sentTo.current = place;
        give((there) => there.flyToBounds(bounds(sightAround(place, span)), { duration: 0.5 }));
        if (!inBrowser) moveMaps(place);
      },
      fit(places, edges, around) {
        give((there) => {
          const { x: width, y: height } = there.getSize();
          const { top, right, bottom, left } = edgesWithin(edges, { width, height });
          there.flyToBounds(bounds(sightOf(places, around)), {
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
      {(drawing || !inBrowser) && <DrawingAround value={drawing}>{children}</DrawingAround>}
    </View>
  );
}

/** The title and the text as they are: a marker's own popup would read them as HTML. */
function popupOf(title: string, text = ''): HTMLElement {
  const popup = document.createElement('div');
  const heading = document.createElement('b');
  heading.textContent = title;
  popup.append(heading);
  if (text) popup.append(document.createElement('br'), text);
  return popup;
}

/**
 * A marker's icon has no size and lies on the place. What it shows hangs over this box, which has none either: moved
 * there by a transform, each marker would take two layers, and a hundred of them most of a frame.
 */
function boxOn(foot: boolean): HTMLElement {
  const box = document.createElement('div');
  Object.assign(box.style, {
    display: 'grid',
    gridTemplateColumns: 'max-content',
    height: 0,
    justifyContent: 'center',
    alignContent: foot ? 'end' : 'center',
  });
  return box;
}

export function MapMarker({
  ref,
  at,
  title,
  text,
  stands = false,
  level = 1,
  opacity = 1,
  onPress,
  children,
}: MapMarkerProps) {
  const drawing = useContext(DrawingAround);
  const [element] = useState(() => (inBrowser ? boxOn(stands) : null));
  const marker = useRef<Marker>(null);
  const press = useEffectEvent(() => onPress?.());
  const { lat, lng } = at;
  const create = useEffectEvent(({ map, leaflet }: Drawing, html: HTMLElement): Marker => {
    const icon = leaflet.divIcon({
      html,
      className: '',
      iconSize: [0, 0],
      popupAnchor: [0, stands ? -44 : -10],
    });
    return leaflet.marker([lat, lng], { icon }).addTo(map).on('click', press);
  });
  useEffect(() => {
    if (!drawing || !element) return undefined;
    const created = create(drawing, element);
    marker.current = created;
    return () => {
      created.remove();
    };
  }, [drawing, element]);

  /** How far its last way was, and when it began. */
  const last = useRef({ way: { x: 0, y: 0 }, at: -Infinity });
  const moveTo = (place: Place): void => {
    const icon = marker.current?.getElement();
    if (!drawing || !element || !icon) return;
    const { map, leaflet } = drawing;
    // The map's own way to move a marker also sorts it anew among the others, for which all of them are drawn again.
    Object.assign(marker.current!.getLatLng(), { lat: place.lat, lng: place.lng });
    const from = leaflet.DomUtil.getPosition(icon);
    const to = map.latLngToLayerPoint(place);
    if (from.equals(to)) return;
    leaflet.DomUtil.setPosition(icon, to);
    const left = glideLeft(performance.now() - last.current.at);
    const way = {
      x: from.x - to.x + last.current.way.x * left,
      y: from.y - to.y + last.current.way.y * left,
    };
    if (Math.hypot(way.x, way.y) < LEAST_WAY) return;
    last.current = { way, at: performance.now() };
    // It stands there already and is drawn on its way, which a browser does beside everything else.
    element.animate([{ transform: `translate(${way.x}px, ${way.y}px)` }, { transform: 'none' }], {
      duration: GLIDE_MS,
      easing: 'cubic-bezier(0.5, 1, 0.89, 1)',
    });
  };
  useImperativeHandle(ref, () => ({ moveTo }));
  const moveNow = useEffectEvent(moveTo);
  useEffect(() => moveNow({ lat, lng }), [lat, lng]);

  useEffect(() => {
    if (drawing) marker.current?.setZIndexOffset(level * 1000).setOpacity(opacity);
  }, [drawing, level, opacity]);
  useEffect(() => {
    if (!drawing || !title) return undefined;
    const titled = marker.current?.bindPopup(popupOf(title, text));
    titled?.getElement()?.setAttribute('aria-label', title);
    return () => {
      titled?.unbindPopup();
    };
  }, [drawing, title, text]);

  return element ? createPortal(children, element) : children;
}

export function MapLine({ through, color, width = 5 }: MapLineProps) {
  const drawing = useContext(DrawingAround);
  const line = useRef<Polyline>(null);
  useEffect(() => {
    const created = drawing?.leaflet.polyline([]).addTo(drawing.map);
    line.current = created ?? null;
    return () => {
      created?.remove();
    };
  }, [drawing]);
  useEffect(() => {
    line.current?.setStyle({ color, weight: width }).setLatLngs(through);
  }, [through, color, width]);
  return null;
}

export function MapCircle({ around: { lat, lng }, metres, color, fill }: MapCircleProps) {
  const drawing = useContext(DrawingAround);
  useEffect(() => {
    const look = { color, weight: 1, fillColor: fill, fillOpacity: 1 };
    const circle = drawing?.leaflet.circle([lat, lng], { radius: metres, ...look }).addTo(drawing.map);
    return () => {
      circle?.remove();
    };
  }, [drawing, lat, lng, metres, color, fill]);
  return null;
}

const FILL = { position: 'absolute', inset: 0 } as const;
const styles = StyleSheet.create({ map: { overflow: 'hidden', zIndex: 0 } });
