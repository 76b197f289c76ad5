import { openInAppBrowser } from '../../platform/inAppBrowser';
import { links } from '../../platform/links';
import { share } from '../../platform/share';
import { MAP_HOST, WHATSAPP_WEB } from '../config';
import { dialableNumber, whatsAppNumber } from '../texts/mobile';

/** Opens a URL in another app. Returns false if the phone has none for it. */
async function openUrl(url: string): Promise<boolean> {
  try {
    await links.open(url);
    return true;
  } catch {
    return false;
  }
}

const SAFE_SCHEMES = /^(https?|tel|geo):/i;

/**
 * Opens a link that came from outside the shop, such as one in a customer's message. Only opens web pages, phone
 * numbers and map positions, because other links could make apps act in the user's name.
 */
export const openOutsideLink = async (url: string): Promise<boolean> =>
  SAFE_SCHEMES.test(url) && openUrl(url);

/** Opens a web page in a browser window over the app, or in the phone's browser if that fails. */
export async function openWebPage(url: string, toolbarColor: string): Promise<boolean> {
  if (!/^https?:/i.test(url)) return openOutsideLink(url);
  return openInAppBrowser(url, toolbarColor).then(
    () => true,
    () => openOutsideLink(url),
  );
}

export const openTelephone = (mobile: string): Promise<boolean> => openUrl(`tel:${dialableNumber(mobile)}`);

/**
 * Opens WhatsApp with a prepared message, in the chat with this number or, without a number, in a chat that the
 * user chooses. A phone without WhatsApp opens its web page or, if that fails, the share sheet with `title`.
 */
export async function openWhatsApp(mobile: string | undefined, text = '', title?: string): Promise<void> {
  const number = whatsAppNumber(mobile);
  const query = `${number && `phone=${number}&`}text=${encodeURIComponent(text)}`;
  const app = `whatsapp://send?${query}`;
  if ((await links.canOpen(app).catch(() => false)) && (await openUrl(app))) return;
  if (await openUrl(`${WHATSAPP_WEB}/send?${query}`)) return;
  await share.text(text, title).catch(() => {});
}

export type GeoPosition = { lat: number; lng: number };

/** The link to a map that shows a position or searches for an address. */
export const mapSearchLink = (place: GeoPosition | string): string => {
  const query = typeof place === 'string' ? encodeURIComponent(place) : `${place.lat},${place.lng}`;
  return `${MAP_HOST}/maps/search/?api=1&query=${query}`;
};

export const openMapSearch = (place: GeoPosition | string): Promise<boolean> => openUrl(mapSearchLink(place));

/** The map ignores any further stops without saying so. */
export const MAX_MAP_STOPS = 10;

/** Opens driving directions through these stops, in the given order. */
export function openDirections(from: GeoPosition, stops: GeoPosition[]): Promise<boolean> {
  const [origin, ...rest] = [from, ...stops].map(({ lat, lng }) => `${lat},${lng}`);
  const destination = rest.pop();
  const waypoints = rest.length ? `&waypoints=${encodeURIComponent(rest.join('|'))}` : '';
  return openUrl(
    `${MAP_HOST}/maps/dir/?api=1&origin=${origin}&destination=${destination}${waypoints}&travelmode=driving`,
  );
}
