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
