import Constants from 'expo-constants';
import { Platform } from 'react-native';

const phone = Platform.OS === 'android' ? Platform.constants : undefined;

/** What the phone calls itself; empty where it does not say. */
export const device = {
  brand: phone?.Brand ?? '',
  model: phone?.Model ?? '',
  systemVersion: phone?.Release ?? '',
  /** Android's number for programmers, such as 36. */
  apiLevel: phone ? String(phone.Version) : '',
};

export type AppConfig = { version?: string; android?: { versionCode?: number } };

/** What the running script was built with: the installed package's, or that of an update over the air. */
export const buildConfig: AppConfig = (Constants.expoConfig as AppConfig | null) ?? {};
