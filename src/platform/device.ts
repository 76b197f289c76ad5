import Constants from 'expo-constants';
import { Platform } from 'react-native';

const phone = Platform.OS === 'android' ? Platform.constants : undefined;

/** What the phone reports about itself. Texts that it does not report are empty. */
export const device = {
  brand: phone?.Brand ?? '',
  model: phone?.Model ?? '',
  systemVersion: phone?.Release ?? '',
  /** Android's API level, such as "36". */
  apiLevel: phone ? String(phone.Version) : '',
};

export type AppConfig = { version?: string; android?: { versionCode?: number } };

/**
 * Configuration of the running JavaScript, which comes from the installed package or from an update over the air.
 */
export const buildConfig: AppConfig = (Constants.expoConfig as AppConfig | null) ?? {};
