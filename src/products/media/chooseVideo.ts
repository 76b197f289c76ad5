import { isVideoUrl } from '../../foundation/links/mediaUrl';
import { photos, type PickedVideo } from '../../platform/photos';
import { clock } from '../../platform/clock';

const MAX_SECONDS = 60;
const MAX_BYTES = 100 * 1024 * 1024;

/** Gives the file a video extension, by which the app and the web store recognise videos. */
const withVideoExtension = (name = `video_${clock.now()}`): string =>
  isVideoUrl(name) ? name : `${name.replace(/\.[^.]*$/, '')}.mp4`;

/** Lets staff choose a video on the phone; null when they cancel. Throws when the video is too large. */
export async function chooseVideo(): Promise<(PickedVideo & { name: string }) | null> {
  const video = await photos.chooseVideo(MAX_SECONDS);
  if (!video) return null;
  if ((video.size ?? 0) > MAX_BYTES)
    throw new Error('Video 100 MB se bada hai. Chhota clip chuniye (10-30 sec).');
  return { ...video, name: withVideoExtension(video.name) };
}
