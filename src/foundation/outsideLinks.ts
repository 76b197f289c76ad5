import { links } from '../platform/links';
import { digitsOf, internationalMobile } from './mobile';

/** Opens another app; false when the phone has none for it. */
async function open(url: string): Promise<boolean> {
  try {
    await links.open(url);
    return true;
  } catch {
    return false;
  }
}

export const openTelephone = (mobile: string): Promise<boolean> =>
  open(`tel:${mobile.replace(/[^\d+]/g, '')}`);

/** A WhatsApp chat with this number, the text already typed. */
export const openWhatsApp = (mobile: string, text = ''): Promise<boolean> =>
  open(
    `https://wa.me/${digitsOf(internationalMobile(mobile))}${text && `?text=${encodeURIComponent(text)}`}`,
  );

/** A place on the map: an address as text or "latitude,longitude". */
export const openMapSearch = (place: string): Promise<boolean> =>
  open(`https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(place)}`);
