import { listenerSet } from '../foundation/listenerSet';

/** Something changed in the inbox. */
export type WaLiveEvent = { type: string; wa_id?: string };

export const onWaLiveEvent = listenerSet<[event: WaLiveEvent]>('[waLive] listener error:');

/** For changes that the phone itself hears of. */
export const pokeWaLive = (event: WaLiveEvent): void => onWaLiveEvent.tell(event);

/** A chat is wanted from outside the inbox, which takes it with `takeRequestedWhatsAppChat`. */
export const onWhatsAppChatRequested = listenerSet<[]>('[waLive] request listener error:');

let requested: string | null = null;

/** Has the inbox open a chat, now or when it is next opened. */
export function requestOpenWhatsAppChat(waId: string | undefined): void {
  const wanted = waId?.trim();
  if (!wanted) return;
  requested = wanted;
  onWhatsAppChatRequested.tell();
}

export function takeRequestedWhatsAppChat(): string | null {
  const taken = requested;
  requested = null;
  return taken;
}
