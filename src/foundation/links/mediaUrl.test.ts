import { imageUrl, isVideoUrl, resolveMediaUrl } from './mediaUrl';

test('a picture has the same URL however the record names it', () => {
  const upload = `${office.url}/media/uploads/a.webp`;
  const elsewhere = 'https://cdn.example.com/uploads/A.webp';
  expect(
    [
      'a.webp',
      ' /a.webp ',
      'uploads/a.webp',
      '/uploads/a.webp',
      'media/uploads/a.webp',
      '/media/uploads/a.webp',
      `${office.url}/uploads/a.webp`,
      `${office.url}/media/uploads/a.webp`,
    ].map(imageUrl),
  ).toEqual(Array(8).fill(upload));
  expect(imageUrl('/products/a.webp')).toBe(`${office.url}/media/uploads/products/a.webp`);
  expect(['', '  ', null, undefined].map(imageUrl)).toEqual([null, null, null, null]);
  const kept = [elsewhere, `${office.url}/logo.png`, 'DATA:image/png;base64,AA', 'file:///uploads/a.webp'];
  expect(kept.map(imageUrl)).toEqual(kept);
});

test.each([
  [undefined, ''],
  ['  ', ''],
  ['kaju.webp', '/media/uploads/kaju.webp'],
  ['sweets/kaju.webp', '/media/uploads/sweets/kaju.webp'],
  ['/media/uploads/a.webp', '/media/uploads/a.webp'],
  ['uploads/a.webp', '/media/uploads/a.webp'],
  ['HTTPS://Cdn.example/Uploads/A.webp', null],
  ['file:///cache/A.jpeg', null],
])('the URL of %s', (stored, path) => {
  expect(resolveMediaUrl(stored)).toBe(path ? office.url + path : (path ?? stored));
});

test('videos are recognized by their extension', () => {
  expect(['clip.MP4', 'clip.mp4?v=2', 'clip.webm#t=3'].every(isVideoUrl)).toBe(true);
  expect(['clip.mp4.jpg', 'clip.mpeg', '', undefined].some(isVideoUrl)).toBe(false);
});
