import { isVideoUrl } from '../../foundation/links/mediaUrl';
import { photos, type PickedVideo } from '../../platform/photos';
import { clock } from '../../platform/clock';

const MOST_SECONDS = 60;
const MOST_BYTES = 100 * 1024 * 1024;

/** The name under which the store plays it. */
const playable = (name = `video_${clock.now()}`): string =>
  isVideoUrl(name) ? name : `${name.replace(/\.[^.]*$/, '')}.mp4`;

/** A video of the phone for the store; null when none was chosen. */
export async function chooseVideo(): Promise<(PickedVideo & { name: string }) | null> {
  const video = await photos.chooseVideo(MOST_SECONDS);
  if (!video) return null;
  if ((video.size ?? 0) > MOST_BYTES)
    throw new Error('Video 100 MB se bada hai. Chhota clip chuniye (10-30 sec).');
  return { ...video, name: playable(video.name) };
}
