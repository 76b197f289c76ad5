import { requireOptionalNativeModule } from 'expo';
import { NativeModules } from 'react-native';

/**
 * The app's own native modules. Each may be missing from an older package, so they are looked up
 * and never relied on.
 */
export type ChatNotifyModule = {
  setAuth(token: string, salesEndpoint: string): void;
  setActiveChat(waId: string): void;
  clearChat(waId: string): void;
  clearAll(): void;
};

/** What the phone allows the app to do beyond its own screen. */
export type PhoneAllows = {
  hasOverlay: boolean;
  hasFullScreen: boolean;
  isBackgroundRestricted: boolean;
  isBatteryIgnored: boolean;
  areNotificationsEnabled: boolean;
  /** Urgent notifications ring through "Do Not Disturb" too. */
  ringsWhenSilenced: boolean;
  manufacturer: string;
};

/** Each member came with some package version; one that is missing is never called. */
export type PermissionsModule = {
  checkPermissions?: () => Promise<Partial<PhoneAllows>>;
  openOverlaySettings?: () => Promise<unknown>;
  openFullScreenSettings?: () => Promise<unknown>;
  openNotificationSettings?: () => Promise<unknown>;
  openSilencedSettings?: () => Promise<unknown>;
  requestBatteryOptimization?: () => Promise<unknown>;
  /** Its presence marks a package of build 19 or later. */
  openBatterySettings?: () => Promise<unknown>;
  openAppDetailsSettings?: () => Promise<unknown>;
};

/** What the ringing card shows of an order. */
type RingingCard = {
  order_id: string;
  order_number: string;
  total: string;
  payment_method: string;
  customer_name: string;
  customer_address: string;
  items_count: string;
  source: string;
  timeout_seconds: string;
};

/** Rings for orders over a locked screen and other apps. */
export type OrderRingModule = {
  /** Whether it has a card of its own to ring with. */
  hasNativeCard?: boolean;
  show?: (card: RingingCard) => unknown;
  stop?: (orderId: string) => unknown;
  /** Stands as "mark" in the links that its own buttons open; a new one each time that the phone starts the app. */
  linkMark?: string;
};

export type ScanBeepModule = { beep(kind: 'ok' | 'err', times: number): void };

/** Reaches what stands in the shop's own network, also while that has no internet. */
type WifiSocketModule = {
  send(host: string, port: number, bytes: Uint8Array, limitMs: number): Promise<boolean>;
};

type ShopVoiceModule = {
  /** Answers when the speech engine has started. */
  start(): Promise<void>;
  /** Answers when the words are out; hushed ones get no answer. */
  say(text: string, language: string, pitch: number, rate: number, inIndianVoice: boolean): Promise<void>;
  hush(): Promise<void>;
};

function find<T>(name: string): T | null {
  try {
    return requireOptionalNativeModule<T>(name) ?? (NativeModules[name] as T | undefined) ?? null;
  } catch {
    return null;
  }
}

export const nativeModules = {
  chatNotify: find<ChatNotifyModule>('ChatNotify'),
  orderRing: find<OrderRingModule>('OrderRing'),
  permissions: find<PermissionsModule>('PermissionsModule'),
  scanBeep: find<ScanBeepModule>('ScanBeep'),
  shopVoice: find<ShopVoiceModule>('ShopVoice'),
  wifiSocket: find<WifiSocketModule>('WifiSocket'),
};
