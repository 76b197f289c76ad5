import type { ChatNotifyModule, PermissionsModule } from './nativeModules';

/** Chat notifications have no browser counterpart; the battery settings mark a current package. */
export const nativeModules: { chatNotify: ChatNotifyModule | null; permissions: PermissionsModule | null } = {
  chatNotify: null,
  permissions: { openBatterySettings: () => {} },
};
