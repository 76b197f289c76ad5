import { tell, tellDone, tellFailure } from '../../foundation/alerts/alertStore';
import { downloads, type Fetched } from '../../platform/downloads';
import { share } from '../../platform/share';
import { type MediaPreviewItem, saveNameOf } from './mediaPreview';

/**
 * A copy of what a message holds, or null once it is told why there is none. Media that have expired are
 * answered with a page that says so: it must not become the customer's document.
 */
async function fetchMedia(item: MediaPreviewItem, failure: string): Promise<Fetched | null> {
  const file = await downloads.fetch(item.url, saveNameOf(item)).catch(() => null);
  if (file && file.status >= 200 && file.status < 300) return file;
  if (file) await downloads.drop(file.uri).catch(() => {});
  tellFailure(
    failure,
    file
      ? `The file is not available any more (HTTP ${file.status}).`
      : 'The file could not be fetched. Check your connection.',
  );
  return null;
}

/** Keeps a copy on the phone. */
export async function keepMedia(item: MediaPreviewItem): Promise<void> {
  const file = await fetchMedia(item, 'Download Failed');
  if (!file) return;
  await downloads.keep(file.uri, saveNameOf(item)).then(
    (place) => tellDone('Downloaded', `Saved to ${place}`),
    () => tellFailure('Download Failed', 'Could not save file'),
  );
}

/** Hands a copy to another app. */
export async function passOnMedia(item: MediaPreviewItem): Promise<void> {
  const file = await fetchMedia(item, 'Share Failed');
  if (!file) return;
  if (!share.takesFiles()) return tell('Share', `File ready: ${file.uri}`);
  // The sheet may stand as long as it likes.
  share.file(file.uri, file.type).catch(() => tellFailure('Share Failed', 'Could not share file'));
}
