import Constants from 'expo-constants';
import type { AppConfig } from './device';

export const device = { brand: 'Demo', model: 'Browser', systemVersion: '16', apiLevel: '36' };

/** The page's own configuration says nothing of the Android package, for whose current build it stands. */
export const buildConfig: AppConfig = {
  version: Constants.expoConfig?.version,
  android: { versionCode: 21 },
};
