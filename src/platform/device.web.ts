import Constants from 'expo-constants';

export const device = { brand: 'Demo', model: 'Browser', systemVersion: '16' };

type AppConfig = { version?: string; android?: { versionCode?: number } };

export const buildConfig: AppConfig = (Constants.expoConfig as AppConfig | null) ?? {};
