import { applyFleetChange, type FleetNode, parseFleetNode } from './fleetNode';

const HERE = { lat: 18.5, lng: 73.8 };

test.each<[string, FleetNode, object]>([
  ['a list by its places', [null, HERE], { 1: HERE }],
  [
    'numbers as text',
    { 7: { latitude: '18.5', longitude: '73.8', is_online: '1' } },
    { 7: { ...HERE, isOnline: true } },
  ],
  [
    'a location before all that stands beside it',
    { 7: { ...HERE, location: { lat: 18.6, lng: 73.9 } } },
    { 7: { lat: 18.6 } },
  ],
  ['nobody whose location is empty', { 7: { ...HERE, location: { speed: 3 } } }, {}],
  ['nobody whose first name for it is empty', { 7: { lat: '', latitude: 18.5, lng: 73.8 } }, {}],
  [
    'nobody outside the world, or at its middle',
    { 7: { lat: 91, lng: 73.8 }, 8: { lat: '0', lng: 73.8 } },
    {},
  ],
  ['nothing but riders', { 7: null, 8: 'offline', 9: [] }, {}],
  ['nothing in an empty node', null, {}],
])('reads %s', (_what, node, fixes) => {
  const read = parseFleetNode(node);
  expect(read).toMatchObject(fixes);
  expect(Object.keys(read)).toEqual(Object.keys(fixes));
});

test.each<[string, Parameters<typeof applyFleetChange>[1], FleetNode]>([
  ['a new node', { kind: 'put', path: '/', data: { 3: HERE } }, { 3: HERE }],
  ['no node', { kind: 'put', path: '/', data: null }, null],
  ['a rider gone', { kind: 'put', path: '/12', data: null }, { 21: HERE }],
  ['a rider gone, among others', { kind: 'patch', path: '', data: { 12: null } }, { 21: HERE }],
  [
    'parts of several riders at once',
    { kind: 'patch', path: '/', data: { '12/location/lat': 18.7, '21/location': HERE } },
    { 12: { location: { lat: 18.7, lng: 73.8 } }, 21: { ...HERE, location: HERE } },
  ],
  [
    'one figure',
    { kind: 'put', path: '/12/location/lat', data: 18.7 },
    { 12: { location: { lat: 18.7, lng: 73.8 } }, 21: HERE },
  ],
  [
    'several figures',
    { kind: 'patch', path: '/12/location', data: { lat: 18.7, speed: 4 } },
    { 12: { location: { lat: 18.7, lng: 73.8, speed: 4 } }, 21: HERE },
  ],
  [
    'somebody new',
    { kind: 'put', path: '/5/location', data: HERE },
    { 5: { location: HERE }, 12: { location: HERE }, 21: HERE },
  ],
])('an event brings %s', (_what, change, after) => {
  const before = { 12: { location: HERE }, 21: HERE };
  const kept = structuredClone(before);
  expect(applyFleetChange(before, change)).toEqual(after);
  expect(before).toEqual(kept);
});

test('a rider who has not moved keeps the same object, and is not rendered again', () => {
  const before = { 12: { location: HERE }, 21: { ...HERE } };
  const after = applyFleetChange(before, { kind: 'put', path: '/12/location/lat', data: 18.7 });
  expect(parseFleetNode(after)[12]).toMatchObject({ lat: 18.7 });
  expect(parseFleetNode(after)[21]).toBe(parseFleetNode(before)[21]);
});
