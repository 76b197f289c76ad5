import type { App } from '../app.ts';
import { STATUS_BAR } from '../display.ts';
import { metricsOf } from '../screen.ts';

/** Smaller services of the phone, for which the default answers are not enough. */
export const serviceModules = ({ package: { config }, device, clock, screen: { fields } }: App) => ({
  ExponentConstants: {
    manifest: config,
    executionEnvironment: 'bare',
    statusBarHeight: STATUS_BAR,
  },
  ExpoApplication: {
    nativeApplicationVersion: config.version,
    nativeBuildVersion: String(config.android?.versionCode),
  },
  ExpoUpdates: {
    isEnabled: device.hasUpdate,
    checkForUpdateAsync: async () => ({ isAvailable: true }),
    fetchUpdateAsync: async () => ({ isNew: true }),
    manifestString: null,
    updateId: null,
    commitTime: null,
    runtimeVersion: '',
  },
  ExpoLocation: {
    getCurrentPositionAsync: async () => ({ coords: { latitude: 18.5236, longitude: 73.8413 } }),
  },
  ExpoClipboard: { getStringAsync: async () => 'https://maps.example/?q=18.51234,73.81234' },
  ExponentImagePicker: {
    async launchCameraAsync() {
      const uri = 'file:///data/user/0/app/cache/ImagePicker/41c0.jpeg';
      device.storage.files.set(uri, 'a slip');
      device.storage.written.set(uri, clock.now);
      if (device.storage.isShort) return new Promise(() => {});
      return { canceled: false, assets: [{ uri, base64: 'c2xpcA==', mimeType: 'image/jpeg' }] };
    },
    async launchImageLibraryAsync({ mediaTypes }: { mediaTypes?: string[] } = {}) {
      if (mediaTypes?.join() === 'videos') {
        const uri = 'file:///data/user/0/app/cache/ImagePicker/90be.mp4';
        device.storage.files.set(uri, 'a video');
        const video = { uri, type: 'video', mimeType: 'video/mp4', width: 1280, height: 720 };
        return { canceled: false, assets: [{ ...video, duration: 95_400 }] };
      }
      const uri = 'file:///data/user/0/app/cache/ImagePicker/7f3a.jpeg';
      device.storage.files.set(uri, 'a photo');
      return { canceled: false, assets: [{ uri, fileName: 'Kaju & Badam/2.HEIC', mimeType: 'image/heic' }] };
    },
  },
  KeyboardController: {
    setFocusTo: (direction: string) => void (direction === 'current' && fields.openKeyboard()),
  },
  ExpoFontLoader: { getLoadedFonts: () => [], loadAsync: async () => {} },
  RNCSafeAreaContext: { getConstants: () => ({ initialWindowMetrics: metricsOf(device.display) }) },
});
