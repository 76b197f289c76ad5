import { FALLBACK_QR_IMAGE_HOST, QR_IMAGE_HOST, SHOP_NAME } from '../../foundation/config';

/** The link that UPI apps open and scan. Without an amount the app asks the payer for one. */
export function buildUpiUri(payee: string, name = SHOP_NAME, amount = 0): string {
  // Some payment apps do not turn "%40" back into the "@" of an address.
  const keys = [`pa=${encodeURIComponent(payee.trim()).replace('%40', '@')}`];
  if (name) keys.push(`pn=${encodeURIComponent(name.trim())}`);
  if (amount > 0) keys.push(`am=${amount.toFixed(2)}`);
  return `upi://pay?${keys.join('&')}&cu=INR`;
}

/** The URL of a square image that shows the text as a QR code. */
export const getQrImageUrl = (text: string, size = 400): string =>
  `${QR_IMAGE_HOST}/v1/create-qr-code/?size=${size}x${size}&margin=1&data=${encodeURIComponent(text)}`;

/** Not used at present. */
export const getFallbackQrImageUrl = (text: string, size = 400): string =>
  `${FALLBACK_QR_IMAGE_HOST}/qr?text=${encodeURIComponent(text)}&size=${size}&margin=1`;
