/** What the media viewer shows. */
export type MediaPreviewItem = {
  /** "image", "document", "audio", "video" or "location". */
  type: string;
  /** Where the file is; for a place, the link that shows it on the map. Empty when nobody knows. */
  url: string;
  fileName?: string;
  title?: string;
  caption?: string;
  /** The message's time as the back office writes it. */
  timestamp?: string;
  senderName?: string;
  fileSize?: string;
};

/** What a file is called: by its message, else at the end of its address. */
export function fileNameOf({ fileName, url }: MediaPreviewItem): string {
  const [last = ''] = url.slice(url.lastIndexOf('/') + 1).split('?');
  return fileName || last || 'file';
}

/** Phones take no longer ones, and a Hindi letter counts three times. */
const LONGEST_STEM = 70;

/** The name for a copy. It names no folder, whatever the message called the file. */
export function saveNameOf(item: MediaPreviewItem): string {
  const name = fileNameOf(item)
    .replace(/^.*[/\\]/s, '')
    .replace(/\s+/g, ' ')
    .trim();
  if (/^\.{0,2}$/.test(name)) return 'file';
  const [, stem = name, ending = ''] = /^(.+?)(\.\w{1,8})?$/.exec(name) ?? [];
  return stem.slice(0, LONGEST_STEM) + ending;
}
