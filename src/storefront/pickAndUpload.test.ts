import { keepToken } from '../foundation/session/token';
import { photos, type PickedVideo } from '../platform/photos';
import { pickAndUpload } from './pickAndUpload';

const file = (name: string | undefined, type: string, size?: number): PickedVideo => ({
  uri: 'data:text/plain;base64,aGVsbG8=',
  name,
  type,
  size,
});
const MOST = 100 * 1024 * 1024;

beforeEach(() => keepToken(office.tokenFor(1)));
afterEach(() => jest.restoreAllMocks());

test.each([
  ['photo', file('Diwali.offer.jpg', 'image/jpeg'), /^Diwali.offer\.webp$/, 'image/jpeg'],
  ['photo', file(undefined, ''), /^photo_\d+\.webp$/, 'image/webp'],
  ['video', file('CLIP.MOV', 'video/quicktime', MOST), /^CLIP\.MOV$/, 'video/quicktime'],
  ['video', file('clip.3gp', ''), /^clip\.mp4$/, 'video/mp4'],
  ['video', file(undefined, 'video/mp4'), /^video_\d+\.mp4$/, 'video/mp4'],
] as const)('a %s is uploaded with a name that fits its type', async (kind, picked, name, type) => {
  jest.spyOn(photos, 'chooseFiles').mockResolvedValue([picked]);
  jest.spyOn(photos, 'chooseVideo').mockResolvedValue(picked);
  const address = await pickAndUpload(kind);
  const [row] = office.shop.media;
  expect([row?.title, row?.content?.type]).toEqual([expect.stringMatching(name), type]);
  expect(address.endsWith(row!.file_path)).toBe(true);
});

test('nothing is uploaded if no file was chosen or the video is too large', async () => {
  const choose = jest.spyOn(photos, 'chooseVideo').mockResolvedValue(null);
  expect(await pickAndUpload('video')).toBe('');
  choose.mockResolvedValue(file('party.mp4', 'video/mp4', MOST + 1));
  await expect(pickAndUpload('video')).rejects.toThrow('Video 100 MB se bada hai');
  expect(office.requests).toEqual([]);
});
