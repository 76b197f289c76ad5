// The browser's map with its own look, in a file that is fetched when the first map is shown.
import 'leaflet/dist/leaflet.css';

export { circle, divIcon, DomUtil, map, marker, polyline, tileLayer } from 'leaflet';
