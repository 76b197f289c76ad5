import type { LatLngBoundsLiteral, Map as Leaflet } from 'leaflet';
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
import type * as LeafletFile from './leaflet';
import type { MapLineProps, MapMarkerProps, MapViewProps } from './MapView';
import { edgesWithin, type Place, restingAt, type Sight, sightAround, sightOf } from './mapSight';

type Drawing = { map: Leaflet; leaflet: typeof LeafletFile };

const DrawingAround = createContext<Drawing | null>(null);

const bounds = ({ south, west, north, east }: Sight): LatLngBoundsLiteral => [
  [south, west],
  [north, east],
];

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
    void import('./leaflet').then((leaflet) => {
      const element = box.current;
      if (isGone || !element) return;
      opened = open(leaflet, element);
      watch.observe(element);
      setDrawing(opened);
    });
    return () => {
      isGone = true;
      watch.disconnect();
      opened?.map.remove();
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
      fit(places, edges) {
        give((there) => {
          const { x: width, y: height } = there.getSize();
          const { top, right, bottom, left } = edgesWithin(edges, { width, height });
          there.flyToBounds(bounds(sightOf(places)), {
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

export function MapMarker({ at, title, stands = false, level = 1, onPress, children }: MapMarkerProps) {
  const drawing = useContext(DrawingAround);
  const [element] = useState(() => (inBrowser ? document.createElement('div') : null));
  const press = useEffectEvent(() => onPress?.());
  const { lat, lng } = at;
  useEffect(() => {
    if (!drawing || !element) return undefined;
    const { map, leaflet } = drawing;
    const icon = leaflet.divIcon({ html: element, className: '', iconSize: [0, 0] });
    const marker = leaflet.marker([lat, lng], { icon, title, zIndexOffset: level * 1000 });
    if (title) marker.bindPopup(title);
    marker.addTo(map).on('click', press);
    return () => {
      marker.remove();
    };
  }, [drawing, element, lat, lng, title, level]);
  if (!element) return children;
  // The icon has no size and lies on the place: what it shows is moved to where it belongs.
  const transform = `translate(-50%, ${stands ? -100 : -50}%)`;
  return createPortal(<div style={{ position: 'absolute', transform }}>{children}</div>, element);
}

export function MapLine({ through, color, width = 5 }: MapLineProps) {
  const drawing = useContext(DrawingAround);
  useEffect(() => {
    const line = drawing?.leaflet.polyline(through, { color, weight: width }).addTo(drawing.map);
    return () => {
      line?.remove();
    };
  }, [drawing, through, color, width]);
  return null;
}

const FILL = { position: 'absolute', inset: 0 } as const;
const styles = StyleSheet.create({ map: { overflow: 'hidden', zIndex: 0 } });
