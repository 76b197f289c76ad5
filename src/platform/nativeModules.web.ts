import type { ChatNotifyModule, OrderRingModule, PermissionsModule, ScanBeepModule } from './nativeModules';

type Modules = {
  chatNotify: ChatNotifyModule | null;
  orderRing: OrderRingModule | null;
  permissions: PermissionsModule | null;
  scanBeep: ScanBeepModule | null;
};

/**
 * Browsers have hardly any of these. `openBatterySettings` marks a current package, and all that a browser needs
 * to ring is allowed.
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
