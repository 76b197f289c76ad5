import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { waitForHeldRequest } from '../../../tests/waitForHeldRequest';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { keepToken } from '../../foundation/session/token';
import { photos } from '../../platform/photos';
import { MediaScreen } from './MediaScreen';

const open = async () => {
  await render(
    <>
      <MediaScreen active onBack={jest.fn()} />
      <GlobalCustomAlertHost />
    </>,
  );
  await screen.findByText(/ in library$/);
};
const photo = (name: string) => ({ uri: 'data:image/png;base64,iVBORw0KGgo=', name, type: 'image/png' });

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await keepToken(office.tokenFor(1));
  office.shop.media = office.shop.media.slice(0, 1);
});
afterEach(() => jest.restoreAllMocks());

test('chosen photos are uploaded one by one, and the page says how many succeeded', async () => {
  const release = office.faults.hold('/media/upload', 1);
  office.faults.add({ kind: 'refuse', error: 'Disk full', on: '/media/upload', times: 1 });
  jest.spyOn(photos, 'chooseFiles').mockResolvedValue([photo('a.png'), photo('b.png'), photo('c.png')]);
  await open();
  await press('Add photos');
  await press('Choose from Gallery / Files');
  expect(await screen.findByText('Uploading photo 1 of 3…')).toBeVisible();
  release();
  expect(await screen.findByText('Uploaded 2 photos, 1 failed.')).toBeVisible();
  expect(screen.getByText('Successfully uploaded 2 photos!')).toBeVisible();
  expect(await screen.findByText('3 Photos in library')).toBeVisible();
});

test('an upload without any accepted photo is reported as a failure', async () => {
  jest.spyOn(photos, 'chooseFiles').mockResolvedValue([photo('a.png')]);
  office.faults.add({ kind: 'drop', on: '/media/upload' });
  await open();
  await press('Add photos');
  await press('Choose from Gallery / Files');
  expect(await screen.findByText('Failed to upload selected photos.')).toBeVisible();
  expect(screen.queryByText(/^Successfully/)).toBeNull();
});

test('the camera needs permission, and its photo gets a file name', async () => {
  const mayTake = jest.spyOn(photos, 'requestPermission').mockResolvedValueOnce(false);
  jest.spyOn(photos, 'takeFile').mockResolvedValue({ ...photo(''), name: undefined });
  await open();
  await press('Add photos');
  await press('Take Photo with Camera');
  expect(await screen.findByText('Camera Permission Needed')).toBeVisible();
  await press('OK');
  mayTake.mockResolvedValue(true);
  await press('Add photos');
  await press('Take Photo with Camera');
  expect(await screen.findByText('Camera photo uploaded successfully!')).toBeVisible();
  expect(office.shop.media[0]?.title).toMatch(/^camera_\d+\.jpg$/);
});

test('deleting a photo asks first and says in how many places it is used', async () => {
  await open();
  await press('Kaju Katli');
  expect(screen.getByText(/^ID #4101 · [\d.]+ KB$/)).toBeVisible();
  await press('Delete');
  expect(screen.getByText(/It is shown in 1 place\.$/)).toBeVisible();
  await fireEvent.press(screen.getAllByRole('button', { name: 'Delete' }).at(-1)!);
  expect(await screen.findByText('0 Photos in library')).toBeVisible();
  expect(screen.getByText('No photos found')).toBeVisible();
  expect(office.shop.media).toEqual([]);
});

test('a failed load does not look like an empty library, and a late answer does not replace a newer search', async () => {
  office.faults.add({ kind: 'refuse', error: 'Moving house', on: '/media', times: 1 });
  await render(<MediaScreen active onBack={jest.fn()} />);
  expect(await screen.findByText('Moving house')).toBeVisible();
  office.faults.add({ kind: 'text', status: 500, on: '/media', times: 1 });
  await press('Retry');
  expect(await screen.findByText('Could not load the media library (HTTP 500)')).toBeVisible();
  await press('Retry');
  await screen.findByText('1 Photo in library');
  const search = screen.getByLabelText('Search by filename or title…');
  const release = office.faults.hold('/media', 1);
  await fireEvent.changeText(search, 'kaju');
  await waitForHeldRequest();
  await fireEvent.changeText(search, 'no such photo');
  expect(await screen.findByText('No photos found')).toBeVisible();
  release();
  await waitFor(() => expect(office.requests.filter((path) => path.endsWith('/media'))).toHaveLength(5));
  expect(screen.getByText('No photos found')).toBeVisible();
});
