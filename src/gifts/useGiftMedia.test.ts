import type { GiftMedia } from './giftClient';
import { giftMediaProblem, type MediaType } from './useGiftMedia';

const photo: GiftMedia = { id: 1, type: 'image', url: 'a.jpg' };
const video: GiftMedia = { id: 2, type: 'video', url: 'b.mp4' };
const MOST = 100 * 1024 * 1024;

test.each<[MediaType, object, GiftMedia[], string]>([
  ['image', {}, Array.from({ length: 11 }, () => photo), ''],
  ['image', {}, Array.from({ length: 12 }, () => photo), 'Up to 12 photos.'],
  ['video', {}, [photo], ''],
  ['video', {}, [photo, video], 'Only one video. Remove the current one first.'],
  ['video', { seconds: 121, size: MOST }, [], ''],
  ['video', { seconds: 123 }, [], 'Videos can be up to 2 minutes. Trim it first.'],
  ['video', { size: MOST + 1 }, [], 'This video is too large (max 100 MB). Trim it first.'],
])('%s %j beside %j: "%s"', (type, file, media, objection) => {
  expect(giftMediaProblem(type, file, media)).toBe(objection);
});
