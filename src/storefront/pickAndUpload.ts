import { photos } from '../platform/photos';
import { chooseVideo } from '../products/media/chooseVideo';
import { uploadMedia, webpFileName } from '../products/mediaClient';
import { clock } from '../platform/clock';

const PHOTO_QUALITY = 0.85;

async function uploadPhoto(): Promise<string> {
  const [photo] = await photos.chooseFiles(PHOTO_QUALITY, 1);
  if (!photo) return '';
  const { uri, type, name = `photo_${clock.now()}` } = photo;
  return (await uploadMedia(uri, webpFileName(name), type || undefined)).url;
}

async function uploadVideo(): Promise<string> {
  const video = await chooseVideo();
  if (!video) return '';
  return (await uploadMedia(video.uri, video.name, video.type || 'video/mp4')).url;
}

export type MediaKind = 'photo' | 'video';

/**
 * Lets staff choose a photo or video and uploads it to the media library. Returns its URL, or an empty text
 * if none was chosen.
 */
export const pickAndUpload = (kind: MediaKind): Promise<string> =>
  kind === 'video' ? uploadVideo() : uploadPhoto();
