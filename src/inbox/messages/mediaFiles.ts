import { showErrorAlert, showInfoAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { type DownloadedFile, downloads } from '../../platform/downloads';
import { share } from '../../platform/share';
import { type MediaPreviewItem, savedFileName } from './mediaPreview';

/**
 * Downloads a message's file. Returns null if that fails, after showing the error. Expired media are answered with an
 * error page, which must not be saved as the customer's document.
 */
export async function fetchMedia(item: MediaPreviewItem, failure: string): Promise<DownloadedFile | null> {
  const file = await downloads.fetch(item.url, savedFileName(item)).catch(() => null);
  if (file && file.status >= 200 && file.status < 300) return file;
  if (file) await downloads.drop(file.uri).catch(() => {});
  showErrorAlert(
    failure,
    file
      ? `The file is not available any more (HTTP ${file.status}).`
      : 'The file could not be fetched. Check your connection.',
  );
  return null;
}

/** Saves a copy on the phone. */
export async function saveMediaToPhone(item: MediaPreviewItem): Promise<void> {
  const file = await fetchMedia(item, 'Download Failed');
  if (!file) return;
  await downloads.keep(file.uri, savedFileName(item)).then(
    (place) => showSuccessAlert('Downloaded', `Saved to ${place}`),
    () => showErrorAlert('Download Failed', 'Could not save file'),
  );
}

/** Shares a copy with another app. */
export async function shareMedia(item: MediaPreviewItem): Promise<void> {
  const file = await fetchMedia(item, 'Share Failed');
  if (!file) return;
  if (!share.takesFiles()) return showInfoAlert('Share', `File ready: ${file.uri}`);
  // Not awaited, because the share sheet can stay open for any length of time.
  share.file(file.uri, file.type).catch(() => showErrorAlert('Share Failed', 'Could not share file'));
}
