import type { ChatNotifyModule, PermissionsModule, ScanBeepModule } from './nativeModules';

type Modules = {
  chatNotify: ChatNotifyModule | null;
  permissions: PermissionsModule | null;
  scanBeep: ScanBeepModule | null;
};

/** Most have no browser counterpart; the battery settings mark a current package. */
export const nativeModules: Modules = {
  chatNotify: null,
  permissions: { openBatterySettings: async () => {} },
  scanBeep: null,
};
