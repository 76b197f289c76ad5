import Constants from 'expo-constants';
import type { AppConfig } from './device';

export const device = { brand: 'Demo', model: 'Browser', systemVersion: '16', apiLevel: '36' };

/** A web build has no Android version code, so a browser reports a fixed one. */
export const buildConfig: AppConfig = {
  version: Constants.expoConfig?.version,
  android: { versionCode: 21 },
};
