import { relative, resolve } from 'node:path';
import type { ExpoConfig } from 'expo/config';
import { androidProject } from './modules/androidProject.ts';

const { version } = require('./package.json') as { version: string };

const { UPDATES_URL, UPDATES_CERTIFICATE, GOOGLE_SERVICES_FILE, GOOGLE_MAPS_KEY } = process.env;

/** Phones only run over-the-air scripts that are signed with the key of the certificate in their package. */
const updates: ExpoConfig['updates'] =
  UPDATES_URL && UPDATES_CERTIFICATE
    ? {
        url: UPDATES_URL,
        checkAutomatically: 'NEVER',
        // Expo reads this as a path relative to this folder, even if it begins with "/".
        codeSigningCertificate: relative(__dirname, resolve(__dirname, UPDATES_CERTIFICATE)),
        codeSigningMetadata: { keyid: 'main', alg: 'rsa-v1_5-sha256' },
      }
    : { enabled: false };

/** Fonts that are part of the package, so that the first screen does not wait for them. */
const TEXT_FACES = [
  'manrope/400Regular/Manrope_400Regular',
  'manrope/500Medium/Manrope_500Medium',
  'manrope/600SemiBold/Manrope_600SemiBold',
  'manrope/700Bold/Manrope_700Bold',
  'space-grotesk/500Medium/SpaceGrotesk_500Medium',
  'space-grotesk/700Bold/SpaceGrotesk_700Bold',
].map((face) => `node_modules/@expo-google-fonts/${face}.ttf`);

const config: ExpoConfig = {
  name: 'KVR',
  slug: 'kvr-staff',
  scheme: 'kvr',
  version,
  // The version of the native code that an over-the-air script needs. Increase it together with versionCode
  // whenever something native changes. Phones below the published minimum are asked to install the new package.
  runtimeVersion: '1.5.0',
  icon: './assets/pictures/logo.png',
  orientation: 'default',
  userInterfaceStyle: 'light',
  backgroundColor: '#FFFFFF',
  android: {
    package: process.env.ANDROID_PACKAGE || 'in.kvr.staff',
    versionCode: 23,
    adaptiveIcon: { foregroundImage: './assets/pictures/launcher.png', backgroundColor: '#2563EB' },
    // With an edge-to-edge window, this mode leaves the window as it is, and KeyboardShell lifts the content.
    // "pan" would move the window as well.
    softwareKeyboardLayoutMode: 'resize',
    permissions: [
      'android.permission.CAMERA',
      'android.permission.VIBRATE',
      // For reminders of cooking batches, which have to come on time. Android 12 knows only the first permission.
      'android.permission.SCHEDULE_EXACT_ALARM',
      'android.permission.USE_EXACT_ALARM',
    ],
    // The phone's own photo picker needs no permission to read files. The permission to write them stays, because
    // the camera needs it up to Android 9.
    blockedPermissions: ['android.permission.READ_EXTERNAL_STORAGE'],
    // After a backup is restored, the app would send again what was waiting on the phone when the backup was made.
    allowBackup: false,
    googleServicesFile: GOOGLE_SERVICES_FILE,
  },
  experiments: { reactCompiler: true },
  web: { bundler: 'metro', output: 'single', name: 'KVR', favicon: './assets/pictures/logo.png' },
  updates,
  plugins: [
    [
      'expo-splash-screen',
      { image: './assets/pictures/logo.png', imageWidth: 110, backgroundColor: '#FFFFFF' },
    ],
    // Keeps the app in light mode, even if the phone is set to dark mode.
    'expo-system-ui',
    'expo-secure-store',
    'expo-sqlite',
    ['expo-font', { fonts: TEXT_FACES }],
    [
      'expo-camera',
      { cameraPermission: 'Product and order codes are read with the camera.', recordAudioAndroid: false },
    ],
    // Not with `microphonePermission: false`, which would also remove the permission that voice notes need.
    'expo-image-picker',
    // Bluetooth is not used to locate people, so from Android 12 on it needs no location permission.
    ['react-native-ble-plx', { neverForLocation: true }],
    // With a wrong key a map stays empty, but without any key it would crash the app.
    ['react-native-maps', { androidGoogleMapsApiKey: GOOGLE_MAPS_KEY || 'none' }],
    // Sounds and voice notes, only while the app is in the foreground.
    [
      'expo-audio',
      { microphonePermission: 'Voice notes to customers are recorded.', enableBackgroundPlayback: false },
    ],
    [
      'expo-notifications',
      {
        icon: './assets/pictures/notification.png',
        color: '#2563EB',
        // The sounds of the notification channels, which refer to them by file name.
        sounds: ['./assets/sounds/bgmx.mp3', './assets/sounds/order_ring_chime.wav'],
        defaultChannel: 'default',
      },
    ],
    // Phone sign-in by SMS. Without this configuration the back office sends the codes itself.
    ...(GOOGLE_SERVICES_FILE ? ['@react-native-firebase/app'] : []),
  ],
};

export default androidProject(config);
