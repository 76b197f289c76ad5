import * as Files from 'expo-file-system/legacy';
import type * as Library from 'expo-image-picker';
import { nativeLibrary } from './nativeLibrary';

const Picker = nativeLibrary<typeof Library>(['ExponentImagePicker'], () => require('expo-image-picker'));

/** Below full quality the phone always writes JPEG, whatever the picture was: its own type may say HEIC. */
const dataUrl = ({ assets }: Library.ImagePickerResult): string | null =>
  assets?.[0]?.base64 ? `data:image/jpeg;base64,${assets[0].base64}` : null;

const CAMERA_FOLDER = `${Files.cacheDirectory}ImagePicker/`;

const still = (quality: number) => ({ mediaTypes: ['images' as const], base64: true, quality });

/**
 * A picture or video in the phone's own storage, under the name that it was given there, if any. Its width
 * and height are in pixels, where the phone tells them.
 */
export type PickedFile = { uri: string; name?: string; type: string; width?: number; height?: number };

/** Its size in bytes and its length are known where the phone tells them. */
export type PickedVideo = PickedFile & { size?: number; seconds?: number };

/** What the phone has written, whatever type a picture had before. */
const filesIn = ({ assets }: Library.ImagePickerResult): PickedVideo[] =>
  (assets ?? []).map(({ uri, fileName, type, mimeType, fileSize, width, height, duration }) => ({
    uri,
    name: fileName ?? undefined,
    type: type === 'video' ? (mimeType ?? 'video/mp4') : /\.png$/i.test(uri) ? 'image/png' : 'image/jpeg',
    size: fileSize,
    width,
    height,
    seconds: duration ? duration / 1000 : undefined,
  }));

/**
 * Still pictures as JPEG data URLs or as files, at a quality above 0 and below 1; null or an empty list
 * when the person took or chose none.
 */
export const photos = {
  /** Asks the person, where the phone has not been told yet. */
  mayTake: async (): Promise<boolean> => (await Picker.requestCameraPermissionsAsync()).granted,

  take: async (quality: number): Promise<string | null> =>
    dataUrl(await Picker.launchCameraAsync(still(quality))),

  choose: async (quality: number): Promise<string | null> =>
    dataUrl(await Picker.launchImageLibraryAsync(still(quality))),

  takeFile: async (quality: number): Promise<PickedFile | null> =>
    filesIn(await Picker.launchCameraAsync({ mediaTypes: ['images'], quality }))[0] ?? null,

  chooseFiles: async (quality: number, atMost: number): Promise<PickedFile[]> =>
    filesIn(
      await Picker.launchImageLibraryAsync({
        mediaTypes: ['images'],
        quality,
        allowsMultipleSelection: atMost > 1,
        selectionLimit: atMost,
      }),
    ),

  /** A picture or a video. */
  chooseEither: async (quality: number): Promise<PickedFile | null> =>
    filesIn(await Picker.launchImageLibraryAsync({ mediaTypes: ['images', 'videos'], quality }))[0] ?? null,

  chooseVideo: async (atMostSeconds: number): Promise<PickedVideo | null> =>
    filesIn(
      await Picker.launchImageLibraryAsync({ mediaTypes: ['videos'], videoMaxDuration: atMostSeconds }),
    )[0] ?? null,

  /**
   * What the camera has taken since a moment of the phone's own clock, when the phone had ended the app meanwhile.
   * The library knows of it only where the phone closed the window first, and no phone takes that time when its
   * memory is short. So it is looked for where the camera was told to write.
   */
  async waiting(since: number): Promise<PickedFile | null> {
    for (const name of await Files.readDirectoryAsync(CAMERA_FOLDER)) {
      const info = await Files.getInfoAsync(CAMERA_FOLDER + name);
      // The file stands there, empty, before anything is taken.
      if (info.exists && info.size && 1000 * info.modificationTime >= since)
        return { uri: info.uri, type: 'image/jpeg' };
    }
    return null;
  },

  /** A picked file as a data URL. */
  read: async ({ uri, type }: PickedFile): Promise<string> =>
    `data:${type};base64,${await Files.readAsStringAsync(uri, { encoding: 'base64' })}`,
};
