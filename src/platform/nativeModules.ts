import { requireOptionalNativeModule } from 'expo';
import { NativeModules } from 'react-native';

export type ChatNotifyModule = {
  setAuth(token: string, salesEndpoint: string): void;
  setActiveChat(waId: string): void;
  clearChat(waId: string): void;
  clearAll(): void;
};

/** What the phone allows the app to do while it is in the background or the screen is locked. */
export type PhonePermissions = {
  hasOverlay: boolean;
  hasFullScreen: boolean;
  isBackgroundRestricted: boolean;
  isBatteryIgnored: boolean;
  areNotificationsEnabled: boolean;
  /** Urgent notifications ring even while "Do Not Disturb" is on. */
  ringsWhenSilenced: boolean;
  manufacturer: string;
};

/** Older packages lack some of these functions. */
export type PermissionsModule = {
  checkPermissions?: () => Promise<Partial<PhonePermissions>>;
  openOverlaySettings?: () => Promise<unknown>;
  openFullScreenSettings?: () => Promise<unknown>;
  openNotificationSettings?: () => Promise<unknown>;
  openSilencedSettings?: () => Promise<unknown>;
  requestBatteryOptimization?: () => Promise<unknown>;
  /** Exists only in packages of build 19 or later, so the app recognises older packages by its absence. */
  openBatterySettings?: () => Promise<unknown>;
  openAppDetailsSettings?: () => Promise<unknown>;
};

/** What the native card shows of an order while the phone rings. */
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

/** Rings for orders, with a card over the lock screen and other apps. */
export type OrderRingModule = {
  /** Whether this package has the native card. */
  hasNativeCard?: boolean;
  show?: (card: RingingCard) => unknown;
  stop?: (orderId: string) => unknown;
  /**
   * Secret that the card's buttons put into their links as "mark", so that the app can tell these links from those of
   * other apps. Changes each time that the phone starts the app.
   */
  linkMark?: string;
};

export type ScanBeepModule = { beep(kind: 'ok' | 'err', times: number): void };

/** Connects to devices in the shop's own network, even while that network has no internet. */
type WifiSocketModule = {
  send(host: string, port: number, bytes: Uint8Array, limitMs: number): Promise<boolean>;
};

type ShopVoiceModule = {
  /** Resolves when the speech engine has started. */
  start(): Promise<void>;
  /** Resolves when the text has been spoken, and never after `hush`. */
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

/** The app's own native modules. A module is null if the installed package lacks it. */
export const nativeModules = {
  chatNotify: find<ChatNotifyModule>('ChatNotify'),
  orderRing: find<OrderRingModule>('OrderRing'),
  permissions: find<PermissionsModule>('PermissionsModule'),
  scanBeep: find<ScanBeepModule>('ScanBeep'),
  shopVoice: find<ShopVoiceModule>('ShopVoice'),
  wifiSocket: find<WifiSocketModule>('WifiSocket'),
};
