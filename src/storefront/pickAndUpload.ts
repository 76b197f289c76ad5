import { isVideoUrl } from '../foundation/mediaUrl';
import { photos, type PickedVideo } from '../platform/photos';
import { asWebp, uploadMedia } from '../products/mediaClient';

const QUALITY = 0.85;
const MOST_SECONDS = 60;
const MOST_BYTES = 100 * 1024 * 1024;

async function uploadPhoto(): Promise<string> {
  const [photo] = await photos.chooseFiles(QUALITY, 1);
  if (!photo) return '';
  const { uri, type, name = `photo_${Date.now()}` } = photo;
  return (await uploadMedia(uri, asWebp(name), type || undefined)).url;
}

const asVideo = ({ name = `video_${Date.now()}` }: PickedVideo): string =>
  isVideoUrl(name) ? name : `${name.replace(/\.[^.]*$/, '')}.mp4`;

async function uploadVideo(): Promise<string> {
  const video = await photos.chooseVideo(MOST_SECONDS);
  if (!video) return '';
  if (video.size && video.size > MOST_BYTES)
    throw new Error('Video 100 MB se bada hai. Chhota clip chuniye (10-30 sec).');
  return (await uploadMedia(video.uri, asVideo(video), video.type || 'video/mp4')).url;
}

export type MediaKind = 'photo' | 'video';

/** Brings a photo or video of the phone into the store's library. Answers its address, or nothing when none was chosen. */
export const pickAndUpload = (kind: MediaKind): Promise<string> =>
  kind === 'video' ? uploadVideo() : uploadPhoto();
