import type { ToastType } from '../foundation/alerts/alertStore';
import { Panel } from '../foundation/kit/Panel';
import { openOutsideLink, openWhatsApp } from '../foundation/links/outsideLinks';
import { describeError } from '../foundation/requests/failures';
import { useNamedLock } from '../foundation/turns/useNamedLock';
import { share } from '../platform/share';
import { ActionRow } from './ActionRow';
import type { GiftPage } from './giftClient';
import { fetchGiftQr } from './giftQr';
import { buyerMessage, pageUrl } from './giftTexts';

type Props = { gift: GiftPage; showToast: (type: ToastType, message: string) => void };

const MOBILE_DIGITS = 10;

/** Sends the gift page to its buyer, and shares its link or QR code. */
export function SharePanel({ gift, showToast }: Props) {
  const { id, buyer, mobile } = gift;
  const picture = useNamedLock(`gift ${id}: QR picture`);
  const address = pageUrl(gift);

  function sendToBuyer(): void {
    if (mobile.length === MOBILE_DIGITS) void openWhatsApp(mobile, buyerMessage(gift));
    else showToast('error', 'Add the buyer mobile first (Edit).');
  }

  const shareQr = (): Promise<void> =>
    picture.start(async () => {
      try {
        const { uri, type } = await fetchGiftQr(gift);
        // Not awaited, because the phone's share sheet can stay open for long.
        share
          .file(uri, type, `QR for ${buyer}`)
          .catch(() => showToast('error', 'Could not share the QR image'));
        showToast('success', 'QR ready');
      } catch (error) {
        showToast('error', describeError(error, 'Failed'));
      }
    });

  return (
    <Panel title="Share">
      <ActionRow
        icon="whatsapp"
        set="fa5"
        label="Send Page + Edit Link to Buyer"
        hint={mobile ? `WhatsApp ••${mobile.slice(-4)}` : 'Add buyer mobile first'}
        onPress={sendToBuyer}
      />
      <ActionRow
        icon="external-link"
        label="Open Gift Page"
        hint={address.replace(/^https:\/\//, '')}
        onPress={() => void openOutsideLink(address)}
      />
      <ActionRow
        icon="share-2"
        label="Share Page Link"
        onPress={() => void share.text(`${address}?s=share`).catch(() => {})}
      />
      <ActionRow
        icon="qrcode"
        set="fa5"
        label="Share QR Image"
        busy={picture.running}
        onPress={() => void shareQr()}
      />
    </Panel>
  );
}
