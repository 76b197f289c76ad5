import { openInAppBrowser } from '../../platform/inAppBrowser';
import { links } from '../../platform/links';
import { share } from '../../platform/share';
import { MAP_HOST, WHATSAPP_WEB } from '../config';
import { dialled, whatsAppNumber } from '../texts/mobile';

/** Opens another app; false when the phone has none for it. */
async function open(url: string): Promise<boolean> {
  try {
    await links.open(url);
    return true;
  } catch {
    return false;
  }
}

/** Web pages, telephone numbers and places on a map. */
const HARMLESS = /^(https?|tel|geo):/i;

/**
 * Opens a link that came from outside the shop, in a message or on a card. Any other kind could have the
 * phone's apps do something in the staff's name.
 */
export const openLink = async (url: string): Promise<boolean> => HARMLESS.test(url) && open(url);

/** A web page over the app, or in the phone's own browser where that cannot be. */
export async function openWebPage(url: string, toolbarColor: string): Promise<boolean> {
  if (!/^https?:/i.test(url)) return openLink(url);
  return openInAppBrowser(url, toolbarColor).then(
    () => true,
    () => openLink(url),
  );
}

export const openTelephone = (mobile: string): Promise<boolean> => open(`tel:${dialled(mobile)}`);

/**
 * WhatsApp with the text already typed, in the number's chat or for the person to pick one. A phone
 * without the app gets WhatsApp's web page, and failing that its share sheet under the title.
 */
export async function openWhatsApp(mobile: string | undefined, text = '', title?: string): Promise<void> {
  const number = whatsAppNumber(mobile);
  const query = `${number && `phone=${number}&`}text=${encodeURIComponent(text)}`;
  const app = `whatsapp://send?${query}`;
  if ((await links.canOpen(app).catch(() => false)) && (await open(app))) return;
  if (await open(`${WHATSAPP_WEB}/send?${query}`)) return;
  await share.text(text, title).catch(() => {});
}

export type Position = { lat: number; lng: number };

/** Finds a position, or an address in words, on the map. */
export const mapSearchLink = (place: Position | string): string => {
  const query = typeof place === 'string' ? encodeURIComponent(place) : `${place.lat},${place.lng}`;
  return `${MAP_HOST}/maps/search/?api=1&query=${query}`;
};

export const openMapSearch = (place: Position | string): Promise<boolean> => open(mapSearchLink(place));

/** The map takes so many doors, and leaves out the rest without a word. */
export const MOST_DOORS = 10;

/** The way by road through these stops, in their order. */
export function openDirections(from: Position, stops: Position[]): Promise<boolean> {
  const [origin, ...through] = [from, ...stops].map(({ lat, lng }) => `${lat},${lng}`);
  const destination = through.pop();
  const waypoints = through.length ? `&waypoints=${encodeURIComponent(through.join('|'))}` : '';
  return open(
    `${MAP_HOST}/maps/dir/?api=1&origin=${origin}&destination=${destination}${waypoints}&travelmode=driving`,
  );
}
