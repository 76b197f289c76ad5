import { downloads } from '../platform/downloads';
import { share } from '../platform/share';
import { fetchGiftQr } from './giftQr';

afterEach(() => jest.restoreAllMocks());

const fetched = (status: number) =>
  jest.spyOn(downloads, 'fetch').mockResolvedValue({ status, uri: 'file:///cache/qr.png' });

test('a code with slashes does not lead to another folder', async () => {
  const fetch = fetched(200);
  jest.spyOn(share, 'takesFiles').mockReturnValue(true);
  for (const code of ['K7M2QX', '../K7/M2"QX']) await fetchGiftQr({ id: 7, code });
  expect(fetch.mock.calls.map(([, name]) => name)).toEqual(['gift-K7M2QX.png', 'gift-_K7_M2_QX.png']);
});

test('an error page is not taken for the picture', async () => {
  fetched(500);
  const drop = jest.spyOn(downloads, 'drop').mockResolvedValue();
  await expect(fetchGiftQr({ id: 7, code: 'K7' })).rejects.toThrow('Could not make the QR image');
  expect(drop).toHaveBeenCalledWith('file:///cache/qr.png');
});
