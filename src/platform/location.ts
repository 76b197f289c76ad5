import type * as Library from 'expo-location';
import { answerWithin, nativeLibrary } from './nativeLibrary';

const Location = nativeLibrary<typeof Library>(['ExpoLocation'], () => require('expo-location'));

/** Indoors a phone may look for satellites for ever. */
const FIX_MS = 20_000;

/** Where the phone is. */
export const location = {
  /** Asks the person, where the phone has not been told yet. A place that is kilometres wide is no place. */
  async mayFind(): Promise<boolean> {
    const { granted, android } = await Location.requestForegroundPermissionsAsync();
    return granted && android?.accuracy !== 'coarse';
  },

  /** Throws when the phone cannot tell in time. */
  async find(): Promise<{ lat: number; lng: number }> {
    const position = Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.High });
    const { coords } = await answerWithin(FIX_MS, position);
    return { lat: coords.latitude, lng: coords.longitude };
  },
};
