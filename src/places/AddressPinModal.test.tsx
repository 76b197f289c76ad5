import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { settle } from '../../tests/settle';
import { keepToken } from '../foundation/session/token';
import { simulateMapDrag } from '../platform/MapView.web';
import { AddressPinModal } from './AddressPinModal';

const SHOP = { lat: 18.5145, lng: 73.8512 };
const KOTHRUD = { lat: 18.5074, lng: 73.8077 };

const onPick = jest.fn();
const open = (more: object = {}) =>
  render(<AddressPinModal visible initial={SHOP} onClose={() => {}} onPick={onPick} {...more} />);
const lookups = () => office.requests.filter((path) => path.endsWith('/geocode')).length;
const use = () => fireEvent.press(screen.getByRole('button', { name: /Use this location$/ }));

beforeEach(async () => {
  onPick.mockClear();
  await keepToken(office.tokenFor(1));
});

test('the map moves to a typed address, which is not looked up a second time', async () => {
  await open({ initialQuery: '12, ITI Road, Aundh' });
  await screen.findByText('Aundh, ITI Road, Pune 411007');
  expect(screen.getByText('18.55930, 73.81400 · Area centre')).toBeTruthy();
  await act(() => new Promise((resolve) => setTimeout(resolve, 600)));
  expect(lookups()).toBe(1);
  await use();
  expect(onPick).toHaveBeenCalledWith(18.5593, 73.814, 'Aundh, ITI Road, Pune 411007');
});

test('a moved pin never keeps the address of its old place', async () => {
  await open({ hasExplicitGps: true, initialQuery: 'Aundh, ITI Road' });
  await screen.findByText('Laxmi Road, Sadashiv Peth, Pune 411030');
  await act(() => simulateMapDrag({ lat: 18.51, lng: 73.83 }));
  await act(() => simulateMapDrag(KOTHRUD));
  await use();
  expect(onPick).toHaveBeenLastCalledWith(KOTHRUD.lat, KOTHRUD.lng, '');
  await screen.findByText('Paud Road, Kothrud, Pune 411038');
  // The map stopped at the first place too briefly for a request.
  expect(lookups()).toBe(2);
  await use();
  expect(onPick).toHaveBeenLastCalledWith(KOTHRUD.lat, KOTHRUD.lng, 'Paud Road, Kothrud, Pune 411038');
});

test('while an address is searched for, the place on the map cannot be chosen; a late result does not move a map that was dragged', async () => {
  const release = office.faults.hold('/orders/geocode', 1);
  await open({ initialQuery: '12, ITI Road, Aundh' });
  await use();
  expect(onPick).not.toHaveBeenCalled();
  await act(() => simulateMapDrag(KOTHRUD));
  await settle(release);
  await use();
  expect(onPick).toHaveBeenCalledWith(KOTHRUD.lat, KOTHRUD.lng, expect.anything());
});

test('an address that is not found leaves the map where it is', async () => {
  await open({ initialQuery: 'Timbuktu, Mali' });
  await screen.findByText('Address not found — move the map to the spot instead.');
  await screen.findByText('Laxmi Road, Sadashiv Peth, Pune 411030');
  await fireEvent.changeText(screen.getByLabelText('Search a place'), 'Baner Road');
  await fireEvent.press(screen.getByRole('button', { name: 'Find' }));
  await waitFor(() => expect(screen.queryByText(/^Address not found/)).toBeNull());
  await screen.findByText('Baner Road, Baner, Pune 411045');
});
