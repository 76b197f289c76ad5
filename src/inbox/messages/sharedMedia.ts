import { type ChatMessage, getMediaSourceUrl } from '../chatRecords';
import type { MediaPreviewItem } from './mediaPreview';

const SHARED = ['image', 'document', 'audio', 'video'];

/** Whether a message is a photo, a document, a voice note or a video. */
export const isSharedMedia = ({ msg_type }: ChatMessage): boolean => SHARED.includes(msg_type.toLowerCase());

/** A message's file as an item for the media viewer; null if the message has none or its URL is unknown. */
export function sharedMediaItem(message: ChatMessage): MediaPreviewItem | null {
  const url = isSharedMedia(message) && getMediaSourceUrl(message);
  if (!url) return null;
  const type = message.msg_type.toLowerCase();
  return {
    type,
    url,
    fileName: message.message || undefined,
    title: type === 'image' ? 'Photo' : 'Shared Document',
  };
}
