/** What the media viewer shows. */
export type MediaPreviewItem = {
  /** "image", "document", "audio", "video" or "location". */
  type: string;
  /** URL of the file; for a location, a link that shows it on a map. Empty if unknown. */
  url: string;
  fileName?: string;
  title?: string;
  caption?: string;
  /** Time of the message as the back office sends it. */
  timestamp?: string;
  senderName?: string;
  fileSize?: string;
};

/** A file's name, from its message or else from the end of its URL. */
export function mediaFileName({ fileName, url }: MediaPreviewItem): string {
  const [last = ''] = url.slice(url.lastIndexOf('/') + 1).split('?');
  return fileName || last || 'file';
}

/** Phones limit the length of file names in bytes, and a Hindi letter takes three. */
const LONGEST_STEM = 70;

/** File name for a saved copy, without any folders that the message's name may contain. */
export function savedFileName(item: MediaPreviewItem): string {
  const name = mediaFileName(item)
    .replace(/^.*[/\\]/s, '')
    .replace(/\s+/g, ' ')
    .trim();
  if (/^\.{0,2}$/.test(name)) return 'file';
  const [, stem = name, ending = ''] = /^(.+?)(\.\w{1,8})?$/.exec(name) ?? [];
  return stem.slice(0, LONGEST_STEM) + ending;
}
