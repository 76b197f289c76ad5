import { openDirections } from '../foundation/links/outsideLinks';
import { answerAlert } from '../../tests/currentAlert';
import { links } from '../platform/links';
import { blankDrop, type Drop } from './drops';
import { openInMaps } from './RoutePlan';
import { runMapUrl } from './RunMap';

const SHOP = { lat: 18.5145, lng: 73.8512 };
const drops = (pins: Record<number, [number, number]>): Drop[] =>
  Array.from({ length: 12 }, (_, nth) => {
    const [lat, lng] = pins[nth + 1] ?? [];
    return { ...blankDrop(`m-${nth}`), lat, lng };
  });
const asked = (url: string): string => url.slice(url.indexOf('/maps/'));

test('the map picture shows all drops with a pin, and numbers those below 10', () => {
  const size = '/maps/api/staticmap?size=640x280&scale=2&maptype=roadmap';
  const pickup = '&markers=color:0x059669%7Clabel:P%7C18.5145,73.8512';
  expect(asked(runMapUrl(SHOP, drops({})))).toBe(`${size}${pickup}&center=18.5145,73.8512&zoom=14&key=`);
  expect(asked(runMapUrl(SHOP, drops({ 3: [18.5, 73.8], 11: [18.6, 73.9] })))).toBe(
    `${size}${pickup}&markers=color:0x2563EB%7Clabel:3%7C18.5,73.8&markers=color:0x2563EB%7Clabel:%7C18.6,73.9` +
      '&path=color:0x2563EBCC%7Cweight:4%7C18.5145,73.8512%7C18.5,73.8%7C18.6,73.9&key=',
  );
});

test('directions lead through all drops to the last one', async () => {
  const open = jest.spyOn(links, 'open').mockResolvedValue();
  const stops = [
    { lat: 18.5, lng: 73.8 },
    { lat: 18.6, lng: 73.9 },
    { lat: 18.7, lng: 74 },
  ];
  for (const count of [1, 3]) await openDirections(SHOP, stops.slice(0, count));
  expect(open.mock.calls.map(([url]) => asked(url))).toEqual([
    '/maps/dir/?api=1&origin=18.5145,73.8512&destination=18.5,73.8&travelmode=driving',
    '/maps/dir/?api=1&origin=18.5145,73.8512&destination=18.7,74&waypoints=18.5%2C73.8%7C18.6%2C73.9&travelmode=driving',
  ]);
});

test('a run with too many stops for the map app is opened in parts, each from where the last one ends', async () => {
  const open = jest.spyOn(links, 'open').mockResolvedValue();
  const pins = Array.from({ length: 12 }, (_, nth) => [nth + 1, [18, 73 + nth / 100]] as const);
  const pickup = { id: 1, name: '', address: '', ...SHOP };
  const shown = openInMaps(pickup, drops(Object.fromEntries(pins) as Record<number, [number, number]>));
  answerAlert('Doors 11 to 12');
  await shown;
  expect(asked(open.mock.calls[0]![0])).toBe(
    '/maps/dir/?api=1&origin=18,73.09&destination=18,73.11&waypoints=18%2C73.1&travelmode=driving',
  );
});
