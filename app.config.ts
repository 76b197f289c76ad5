import type { ExpoConfig } from 'expo/config';

const { version } = require('./package.json') as { version: string };

const config: ExpoConfig = {
  name: 'KVR',
  slug: 'kvr-staff',
  scheme: 'kvr',
  version,
  // The native layer that an over-the-air script may run on. Raise it together with versionCode
  // whenever something native changes; phones below the published minimum are asked to reinstall.
  runtimeVersion: '1.3.7',
  orientation: 'default',
  userInterfaceStyle: 'light',
  backgroundColor: '#FFFFFF',
  android: {
    package: process.env.ANDROID_PACKAGE || 'in.kvr.staff',
    versionCode: 19,
    // KeyboardShell lifts the content itself; a window that also shrinks would lift it twice.
    softwareKeyboardLayoutMode: 'pan',
    permissions: ['android.permission.CAMERA', 'android.permission.VIBRATE'],
  },
  experiments: { reactCompiler: true },
  web: { bundler: 'metro', output: 'single', name: 'KVR' },
  updates: process.env.UPDATES_URL
    ? { url: process.env.UPDATES_URL, checkAutomatically: 'NEVER' }
    : { enabled: false },
  plugins: [
    'expo-secure-store',
    'expo-sqlite',
    'expo-font',
    [
      'expo-camera',
      { cameraPermission: 'Product and order codes are read with the camera.', recordAudioAndroid: false },
    ],
    // Short sounds only: neither a microphone nor a player in the background.
    ['expo-audio', { recordAudioAndroid: false, enableBackgroundPlayback: false }],
  ],
};

export default config;
