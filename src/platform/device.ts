import Constants from 'expo-constants';
import * as Device from 'expo-device';

/** What the phone calls itself; empty where it does not say. */
export const device = {
  brand: Device.brand ?? '',
  model: Device.modelName ?? '',
  systemVersion: Device.osVersion ?? '',
};

export type AppConfig = { version?: string; android?: { versionCode?: number } };

/** What the running script was built with: the installed package's, or that of an update over the air. */
export const buildConfig: AppConfig = (Constants.expoConfig as AppConfig | null) ?? {};
