import Constants from 'expo-constants';
import * as Device from 'expo-device';

/** What the phone calls itself; empty where it does not say. */
export const device = {
  brand: Device.brand ?? '',
  model: Device.modelName ?? '',
  systemVersion: Device.osVersion ?? '',
};

type AppConfig = { version?: string; android?: { versionCode?: number } };

/** The configuration that the installed package was built with, then that of the running update. */
export const buildConfig: AppConfig = (Constants.expoConfig as AppConfig | null) ?? {};
