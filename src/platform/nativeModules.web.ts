import type { ChatNotifyModule, OrderRingModule, PermissionsModule, ScanBeepModule } from './nativeModules';

type Modules = {
  chatNotify: ChatNotifyModule | null;
  orderRing: OrderRingModule | null;
  permissions: PermissionsModule | null;
  scanBeep: ScanBeepModule | null;
};

/**
 * A browser has only the module for permissions, which reports that the browser may ring. `openBatterySettings` makes
 * it count as a current package.
 */
export const nativeModules: Modules = {
  chatNotify: null,
  orderRing: null,
  permissions: {
    openBatterySettings: async () => {},
    checkPermissions: async () => ({ areNotificationsEnabled: true, ringsWhenSilenced: true }),
  },
  scanBeep: null,
};
