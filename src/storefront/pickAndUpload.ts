import { photos } from '../platform/photos';
import { chooseVideo } from '../products/media/chooseVideo';
import { asWebp, uploadMedia } from '../products/mediaClient';
import { clock } from '../platform/clock';

const QUALITY = 0.85;

async function uploadPhoto(): Promise<string> {
  const [photo] = await photos.chooseFiles(QUALITY, 1);
  if (!photo) return '';
  const { uri, type, name = `photo_${clock.now()}` } = photo;
  return (await uploadMedia(uri, asWebp(name), type || undefined)).url;
}

async function uploadVideo(): Promise<string> {
  const video = await chooseVideo();
  if (!video) return '';
  return (await uploadMedia(video.uri, video.name, video.type || 'video/mp4')).url;
}

export type MediaKind = 'photo' | 'video';

/** Brings a photo or video of the phone into the store's library. Answers its address, or nothing when none was chosen. */
export const pickAndUpload = (kind: MediaKind): Promise<string> =>
  kind === 'video' ? uploadVideo() : uploadPhoto();
