import type { ChatNotifyModule, OrderRingModule, PermissionsModule, ScanBeepModule } from './nativeModules';

type Modules = {
  chatNotify: ChatNotifyModule | null;
  orderRing: OrderRingModule | null;
  permissions: PermissionsModule | null;
  scanBeep: ScanBeepModule | null;
};

/** Most have no browser counterpart. The battery settings mark a current package, and a browser rings by itself. */
export const nativeModules: Modules = {
  chatNotify: null,
  orderRing: null,
  permissions: {
    openBatterySettings: async () => {},
    checkPermissions: async () => ({ areNotificationsEnabled: true, ringsWhenSilenced: true }),
  },
  scanBeep: null,
};
