import type * as Library from 'expo-image-picker';
import { nativeLibrary } from './nativeLibrary';

const Picker = nativeLibrary<typeof Library>(['ExponentImagePicker'], () => require('expo-image-picker'));

/** Below full quality the phone always writes JPEG, whatever the picture was: its own type may say HEIC. */
const dataUrl = ({ assets }: Library.ImagePickerResult): string | null =>
  assets?.[0]?.base64 ? `data:image/jpeg;base64,${assets[0].base64}` : null;

const still = (quality: number) => ({ mediaTypes: ['images' as const], base64: true, quality });

/**
 * Still pictures as JPEG data URLs, at a quality above 0 and below 1; null when the person took or chose
 * none.
 */
export const photos = {
  /** Asks the person, where the phone has not been told yet. */
  mayTake: async (): Promise<boolean> => (await Picker.requestCameraPermissionsAsync()).granted,

  take: async (quality: number): Promise<string | null> =>
    dataUrl(await Picker.launchCameraAsync(still(quality))),

  choose: async (quality: number): Promise<string | null> =>
    dataUrl(await Picker.launchImageLibraryAsync(still(quality))),
};
