import { relative, resolve } from 'node:path';
import type { ExpoConfig } from 'expo/config';
import { androidProject } from './modules/androidProject.ts';

const { version } = require('./package.json') as { version: string };

const { UPDATES_URL, UPDATES_CERTIFICATE, GOOGLE_SERVICES_FILE, GOOGLE_MAPS_KEY } = process.env;

/** Phones run only scripts that are signed with the key of the certificate in their package. */
const updates: ExpoConfig['updates'] =
  UPDATES_URL && UPDATES_CERTIFICATE
    ? {
        url: UPDATES_URL,
        checkAutomatically: 'NEVER',
        // Expo takes it for a path from this folder, also where it begins with "/".
        codeSigningCertificate: relative(__dirname, resolve(__dirname, UPDATES_CERTIFICATE)),
        codeSigningMetadata: { keyid: 'main', alg: 'rsa-v1_5-sha256' },
      }
    : { enabled: false };

/** Part of the package, so that the first screen does not wait for them. */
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
  // The native layer that an over-the-air script may run on. Raise it together with versionCode
  // whenever something native changes; phones below the published minimum are asked to reinstall.
  runtimeVersion: '1.4.0',
  icon: './assets/pictures/logo.png',
  orientation: 'default',
  userInterfaceStyle: 'light',
  backgroundColor: '#FFFFFF',
  android: {
    package: process.env.ANDROID_PACKAGE || 'in.kvr.staff',
    versionCode: 22,
    adaptiveIcon: { foregroundImage: './assets/pictures/launcher.png', backgroundColor: '#2563EB' },
    // Edge to edge, this mode leaves the window as it is and KeyboardShell lifts the content. "pan"
    // would move the window as well.
    softwareKeyboardLayoutMode: 'resize',
    permissions: [
      'android.permission.CAMERA',
      'android.permission.VIBRATE',
      // What is on the fire is told of on the minute. Android 12 knows only the first of the two.
      'android.permission.SCHEDULE_EXACT_ALARM',
      'android.permission.USE_EXACT_ALARM',
    ],
    // The person picks the photo in the phone's own window. Writing stays: up to Android 9 the camera asks for it.
    blockedPermissions: ['android.permission.READ_EXTERNAL_STORAGE'],
    // A restored copy would send again what waited on the phone long ago.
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
    // Makes the phone keep to the light look, also where it is set to a dark one.
    'expo-system-ui',
    'expo-secure-store',
    'expo-sqlite',
    ['expo-font', { fonts: TEXT_FACES }],
    [
      'expo-camera',
      { cameraPermission: 'Product and order codes are read with the camera.', recordAudioAndroid: false },
    ],
    // Set to `microphonePermission: false`, it would take the microphone from the voice notes too.
    'expo-image-picker',
    // Finds label printers, never people: from Android 12 on that needs no right to the phone's place.
    ['react-native-ble-plx', { neverForLocation: true }],
    // Without its key a map stays empty; without any it would end the app.
    ['react-native-maps', { androidGoogleMapsApiKey: GOOGLE_MAPS_KEY || 'none' }],
    // Sounds and voice notes, while the app is in front.
    [
      'expo-audio',
      { microphonePermission: 'Voice notes to customers are recorded.', enableBackgroundPlayback: false },
    ],
    [
      'expo-notifications',
      {
        icon: './assets/pictures/notification.png',
        color: '#2563EB',
        // What the channels ring with. A phone finds them by their names.
        sounds: ['./assets/sounds/bgmx.mp3', './assets/sounds/order_ring_chime.wav'],
        defaultChannel: 'default',
      },
    ],
    // Phone sign-in by SMS. Without its configuration the back office sends the codes itself.
    ...(GOOGLE_SERVICES_FILE ? ['@react-native-firebase/app'] : []),
  ],
};

export default androidProject(config);
