import { act, render, screen, waitFor } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { mockAudio, QuietAudio } from '../../../tests/mockAudio';
import { closeInAppAlert } from '../../foundation/alerts/alertStore';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { clipboard } from '../../platform/clipboard';
import { downloads } from '../../platform/downloads';
import type { MediaPreviewItem } from './mediaPreview';
import { MediaPreviewModal } from './MediaPreviewModal';

mockAudio();

const DOCUMENT = {
  type: 'document',
  url: 'https://shop.in/r.pdf',
  title: 'rates.pdf',
  fileName: 'rates.pdf',
};

const viewer = (item: MediaPreviewItem | null) => (
  <>
    <MediaPreviewModal visible={!!item} item={item} onClose={jest.fn()} />
    <GlobalCustomAlertHost />
  </>
);

beforeEach(() => closeInAppAlert());
afterEach(() => jest.restoreAllMocks());

test.each([
  ['Download', 404, 'Download Failed', 'The file is not available any more (HTTP 404).'],
  ['Share', 500, 'Share Failed', 'The file is not available any more (HTTP 500).'],
  ['Download to Phone', 200, 'Downloaded', 'Saved to rates.pdf'],
])('%s, answered with %d, ends with "%s"', async (button, status, title, words) => {
  jest.spyOn(downloads, 'fetch').mockResolvedValue({ status, uri: 'file:///cache/rates.pdf' });
  const drop = jest.spyOn(downloads, 'drop').mockResolvedValue();
  const keep = jest.spyOn(downloads, 'keep');
  await render(viewer(DOCUMENT));
  await press(button);
  expect(await screen.findByText(title)).toBeVisible();
  expect(screen.getByText(words)).toBeVisible();
  expect(drop).toHaveBeenCalledTimes(status === 200 ? 0 : 1);
  expect(keep).toHaveBeenCalledTimes(status === 200 ? 1 : 0);
});

test('only one copy is fetched at a time, and a lost connection ends it with an error', async () => {
  let fail = (_error: Error): void => {};
  const fetched = jest.spyOn(downloads, 'fetch').mockReturnValue(new Promise((_, reject) => (fail = reject)));
  await render(viewer(DOCUMENT));
  await press('Download');
  expect(screen.getByText('Processing media…')).toBeVisible();
  for (const name of ['Share', 'Download']) expect(screen.getByRole('button', { name })).toBeDisabled();
  await press('Download to Phone');
  expect(fetched).toHaveBeenCalledTimes(1);
  await act(async () => fail(new Error('java.net.UnknownHostException')));
  expect(screen.getByText('The file could not be fetched. Check your connection.')).toBeVisible();
  expect(screen.queryByText('Processing media…')).toBeNull();
});

test('the link can be copied, and without a URL the buttons do nothing', async () => {
  const copy = jest.spyOn(clipboard, 'copy').mockResolvedValue();
  await render(viewer({ ...DOCUMENT, url: '' }));
  await press('Copy link');
  await press('Download');
  expect(copy).not.toHaveBeenCalled();
  await screen.rerender(viewer(DOCUMENT));
  await press('Copy link');
  expect(copy).toHaveBeenCalledWith('https://shop.in/r.pdf');
  expect(await screen.findByText('Link Copied')).toBeVisible();
});

test('a photo that failed to load can be retried, and the next photo starts afresh', async () => {
  const photo = { type: 'image', url: 'https://shop.in/a.jpg', title: 'Photo', caption: 'Yeh wali' };
  await render(viewer(photo));
  expect(screen.getByText('Loading photo…')).toBeVisible();
  const picture = () => screen.root!.queryAll(({ type }) => type === 'img')[0]!;
  await act(() => picture().props.onError());
  await press('Retry Loading');
  await act(() => picture().props.onError());
  expect(screen.getByText('Unable to display photo')).toBeVisible();
  await screen.rerender(viewer({ ...photo, url: 'https://shop.in/b.jpg' }));
  expect(screen.getByText('Loading photo…')).toBeVisible();
});

test('a recording plays, and stops when the viewer closes', async () => {
  await render(viewer({ type: 'audio', url: 'https://shop.in/a.ogg', title: 'Shared Document' }));
  const [sound] = QuietAudio.all as [QuietAudio];
  await act(() => sound.arrive(75));
  await press('Play');
  await act(() => sound.reach(7));
  expect(screen.getByText('0:07')).toBeVisible();
  expect(screen.getByText('1:15')).toBeVisible();
  await screen.rerender(viewer(null));
  await waitFor(() => expect(sound.paused).toBe(true));
});
