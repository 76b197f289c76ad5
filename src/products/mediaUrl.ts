import { imageUrl } from '../pos/imageUrl';

/** The address of a picture or video that the back office names by address, path or file name; empty for none. */
export const resolveMediaUrl = (stored: unknown): string => imageUrl(stored) ?? '';

/** Whether an address or path leads to a video. */
export const isVideoUrl = (address: string | null | undefined): boolean =>
  /\.(mp4|mov|webm|m4v)(?=$|[?#])/i.test(address?.trim() ?? '');
