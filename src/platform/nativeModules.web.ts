import type { ChatNotifyModule, OrderRingModule, PermissionsModule, ScanBeepModule } from './nativeModules';

type Modules = {
  chatNotify: ChatNotifyModule | null;
  orderRing: OrderRingModule | null;
  permissions: PermissionsModule | null;
  scanBeep: ScanBeepModule | null;
};

/** Most have no browser counterpart; the battery settings mark a current package. */
export const nativeModules: Modules = {
  chatNotify: null,
  orderRing: null,
  permissions: { openBatterySettings: async () => {} },
  scanBeep: null,
};
