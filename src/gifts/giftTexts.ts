import { SHOP_NAME, SITE_HOST } from '../foundation/config';
import type { GiftEvent, GiftPage } from './giftClient';
import { lookupTable } from '../foundation/texts/lookupTable';

/** The page that opens for the receivers of the gift. */
export const pageUrl = ({ slug }: Pick<GiftPage, 'slug'>): string => `${SITE_HOST}/gift/${slug}`;

/** The page where the buyer edits the gift page. */
const editUrl = ({ slug }: Pick<GiftPage, 'slug'>): string => `${SITE_HOST}/gm/${slug}`;

/** The WhatsApp message to the buyer, with the links to see and to edit the gift page. */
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

const SOURCES: Record<string, string> = lookupTable({
  qr: 'QR scan',
  wa: 'WhatsApp',
  share: 'Shared',
  link: 'Link',
  buyer: 'Buyer',
  other: 'Other',
});

/** How a visitor came to the gift page, for example "QR scan". */
export const visitSourceLabel = (source: string): string => SOURCES[source] ?? source;

const EVENTS: Record<string, string> = lookupTable({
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

export const visitEventLabel = ({ type }: GiftEvent): string => EVENTS[type] ?? type;

export const percentOf = (part: number, all: number): number =>
  all > 0 ? Math.round((part / all) * 100) : 0;
