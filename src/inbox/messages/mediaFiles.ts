import { tell, tellDone, tellFailure } from '../../foundation/alerts/alertStore';
import { downloads, type Fetched } from '../../platform/downloads';
import { share } from '../../platform/share';
import { type MediaPreviewItem, saveNameOf } from './mediaPreview';

/**
 * Downloads a message's file. Returns null if that fails, after showing the error. Expired media are answered with an
 * error page, which must not be saved as the customer's document.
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

/** Saves a copy on the phone. */
export async function keepMedia(item: MediaPreviewItem): Promise<void> {
  const file = await fetchMedia(item, 'Download Failed');
  if (!file) return;
  await downloads.keep(file.uri, saveNameOf(item)).then(
    (place) => tellDone('Downloaded', `Saved to ${place}`),
    () => tellFailure('Download Failed', 'Could not save file'),
  );
}

/** Shares a copy with another app. */
export async function passOnMedia(item: MediaPreviewItem): Promise<void> {
  const file = await fetchMedia(item, 'Share Failed');
  if (!file) return;
  if (!share.takesFiles()) return tell('Share', `File ready: ${file.uri}`);
  // Not awaited, because the share sheet can stay open for any length of time.
  share.file(file.uri, file.type).catch(() => tellFailure('Share Failed', 'Could not share file'));
}
