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

export type PermissionsModule = {
  openBatterySettings?: () => Promise<boolean> | void;
};

function find<T>(name: string): T | null {
  try {
    return (NativeModules[name] as T | undefined) ?? null;
  } catch {
    return null;
  }
}

export const nativeModules = {
  chatNotify: find<ChatNotifyModule>('ChatNotify'),
  permissions: find<PermissionsModule>('PermissionsModule'),
};
