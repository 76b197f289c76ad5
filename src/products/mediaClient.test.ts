import { keepToken } from '../foundation/session/token';
import { deleteMedia, fetchMediaList, uploadMedia, uploadMultipleMedia } from './mediaClient';

const PIXEL = 'data:image/png;base64,iVBORw0KGgo=';
const photo = (name?: string) => ({ uri: PIXEL, name, type: 'image/png' });

beforeEach(() => keepToken(office.tokenFor(1)));

test('photos are uploaded one by one under safe names, and a failed one is left out', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const steps: number[][] = [];
  const files = [photo('IMG_0042.HEIC'), photo('../../etc/काजू कतली.png'), photo()];
  const upload = uploadMultipleMedia(files, (nth, count) => {
    steps.push([nth, count]);
    if (nth === 2) office.faults.add({ kind: 'refuse', error: 'Disk full', times: 1 });
  });
  expect((await upload).map(({ filename }) => filename)).toEqual([
    'IMG_0042.webp',
    expect.stringMatching(/^photo_\d+_3\.webp$/),
  ]);
  expect(steps).toEqual([
    [1, 3],
    [2, 3],
    [3, 3],
  ]);
  const { url, filename } = await uploadMedia(PIXEL, '../../etc/काजू कतली.png', 'image/png');
  expect(filename).toBe('काजू कतली.png');
  const sent = await fetch(url);
  expect([sent.headers.get('Content-Type'), (await sent.arrayBuffer()).byteLength]).toEqual(['image/png', 8]);
});

test('the library is searched by title, and a file can be deleted', async () => {
  const { data, total } = await fetchMediaList(1, 120);
  expect([data.length, total]).toEqual([120, office.shop.media.length]);
  const [katli] = (await fetchMediaList(1, 48, ' kaju katli ')).data;
  expect(katli).toMatchObject({ filename: 'Kaju Katli', usage_count: 1 });
  await deleteMedia(katli!.id);
  expect((await fetchMediaList()).total).toBe(total - 1);
  office.faults.add({ kind: 'refuse', error: 'Closed' });
  await expect(fetchMediaList()).rejects.toThrow('Closed');
});
