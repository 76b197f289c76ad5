import { nativeModules, type ChatNotifyModule } from '../../platform/nativeModules';
import { API_BASE_URL } from '../config';

/** Whether this build shows chat notifications by itself. */
export const hasNativeChatNotify = nativeModules.chatNotify !== null;

function tell(call: (native: ChatNotifyModule) => void): void {
  try {
    if (nativeModules.chatNotify) call(nativeModules.chatNotify);
  } catch {
    // Notifications are the native layer's own affair; no page waits for them.
  }
}

let active: string | null = null;

/** Tells the app's native layer whose chats to notify about, and which of them is on screen. */
export const chatNotify = {
  setAuth: (token: string | null): void =>
    tell((native) => native.setAuth(token ?? '', token ? API_BASE_URL : '')),
  setActiveChat(waId: string | null): void {
    active = waId;
    tell((native) => native.setActiveChat(waId ?? ''));
  },
  /** The chat on screen, whose notices the app holds back where it has no native layer. */
  activeChat: (): string | null => active,
  clearChat: (waId: string | null): void => {
    if (waId) tell((native) => native.clearChat(waId));
  },
  clearAll: (): void => tell((native) => native.clearAll()),
};
