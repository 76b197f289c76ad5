import { SHOP_NAME, SITE_HOST } from '../foundation/config';
import type { GiftEvent, GiftPage } from './giftClient';
import { wordTable } from '../foundation/texts/wordTable';

/** What receivers of a gift see. */
export const pageUrl = ({ slug }: Pick<GiftPage, 'slug'>): string => `${SITE_HOST}/gift/${slug}`;

/** Where the buyer changes it. */
const editUrl = ({ slug }: Pick<GiftPage, 'slug'>): string => `${SITE_HOST}/gm/${slug}`;

/** What the buyer is told on WhatsApp, with both addresses. */
export function buyerMessage(gift: Pick<GiftPage, 'slug' | 'buyer' | 'mobile'>): string {
  const [firstName] = gift.buyer.split(' ');
  const number = gift.mobile ? `••••${gift.mobile.slice(-4)}` : 'your mobile';
  return [
    `Namaste ${firstName} ji 🙏`,
    '',
    'Your Diwali gift page is ready — every box carries a QR that opens it.',
    '',
    `See your page: ${pageUrl(gift)}`,
    '',
    `Add your photos or a video, or change the message: ${editUrl(gift)}`,
    `(Log in with this number — ${number})`,
    '',
    `- ${SHOP_NAME}`,
  ].join('\n');
}

const SOURCES: Record<string, string> = wordTable({
  qr: 'QR scan',
  wa: 'WhatsApp',
  share: 'Shared',
  link: 'Link',
  buyer: 'Buyer',
  other: 'Other',
});

/** How a visitor came to the page. */
export const sourceLabel = (source: string): string => SOURCES[source] ?? source;

const EVENTS: Record<string, string> = wordTable({
  scan: 'Scanned the QR',
  open: 'Opened the page',
  read: 'Read the message',
  video_play: 'Played the video',
  photo_view: 'Viewed photos',
  thank_you: 'Sent a thank-you',
  share: 'Shared the page',
  copy_link: 'Copied the link',
  site_click: 'Visited our website',
});

export const eventLabel = ({ type }: GiftEvent): string => EVENTS[type] ?? type;

/** A part of all in whole percent. */
export const percentOf = (part: number, all: number): number =>
  all > 0 ? Math.round((part / all) * 100) : 0;
