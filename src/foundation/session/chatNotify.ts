import { type ChatNotifyModule, nativeModules } from '../../platform/nativeModules';
import { API_BASE_URL } from '../config';

/** Whether this build has the native module that shows chat notifications. */
export const hasNativeChatNotify = nativeModules.chatNotify !== null;

function callNative(call: (native: ChatNotifyModule) => void): void {
  try {
    if (nativeModules.chatNotify) call(nativeModules.chatNotify);
  } catch {
    // A failure in the native module must not break the page that called it.
  }
}

let activeChatId: string | null = null;

/**
 * Tells the native module who is signed in and which chat is open, as it shows the notifications for new messages
 * itself.
 */
export const chatNotify = {
  setAuth: (token: string | null): void =>
    callNative((native) => native.setAuth(token ?? '', token ? API_BASE_URL : '')),
  setActiveChat(waId: string | null): void {
    activeChatId = waId;
    callNative((native) => native.setActiveChat(waId ?? ''));
  },
  /** The open chat. If there is no native module, the app itself suppresses the notifications of this chat. */
  activeChat: (): string | null => activeChatId,
  clearChat: (waId: string | null): void => {
    if (waId) callNative((native) => native.clearChat(waId));
  },
  clearAll: (): void => callNative((native) => native.clearAll()),
};
