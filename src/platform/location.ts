import type * as Library from 'expo-location';
import { nativeLibrary, withNativeTimeout } from './nativeLibrary';

const Location = nativeLibrary<typeof Library>(['ExpoLocation'], () => require('expo-location'));

/** Indoors a phone may search for satellites endlessly. */
const TIMEOUT_MS = 20_000;

export const location = {
  /**
   * Asks for the permission, unless it has been given already. An approximate location, which can be kilometres
   * off, counts as refused.
   */
  async requestPermission(): Promise<boolean> {
    const { granted, android } = await Location.requestForegroundPermissionsAsync();
    return granted && android?.accuracy !== 'coarse';
  },

  /** Throws when the phone does not find its position in time. */
  async find(): Promise<{ lat: number; lng: number }> {
    const position = Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.High });
    const { coords } = await withNativeTimeout(TIMEOUT_MS, position);
    return { lat: coords.latitude, lng: coords.longitude };
  },
};
