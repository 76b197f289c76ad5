import { Accuracy, getCurrentPositionAsync, requestForegroundPermissionsAsync } from 'expo-location';

/** Indoors a phone may look for satellites for ever. */
const FIX_MS = 20_000;

/** Where the phone is. */
export const location = {
  /** Asks the person, where the phone has not been told yet. A place that is kilometres wide is no place. */
  async mayFind(): Promise<boolean> {
    const { granted, android } = await requestForegroundPermissionsAsync();
    return granted && android?.accuracy !== 'coarse';
  },

  /** Throws when the phone cannot tell in time. */
  async find(): Promise<{ lat: number; lng: number }> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tooLate = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new Error('No position in time')), FIX_MS);
    });
    try {
      const { coords } = await Promise.race([getCurrentPositionAsync({ accuracy: Accuracy.High }), tooLate]);
      return { lat: coords.latitude, lng: coords.longitude };
    } finally {
      clearTimeout(timer);
    }
  },
};
