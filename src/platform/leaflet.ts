// The library of the browser's maps with its style sheet, in a file that is downloaded when the first map is
// shown.
import 'leaflet/dist/leaflet.css';

export { circle, divIcon, DomUtil, map, marker, polyline, tileLayer } from 'leaflet';
