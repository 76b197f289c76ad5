export const location = {
  /** The browser itself asks when `find` needs the position. */
  requestPermission: async (): Promise<boolean> => true,

  find: (): Promise<{ lat: number; lng: number }> =>
    new Promise((resolve, reject) => {
      navigator.geolocation.getCurrentPosition(
        ({ coords }) => resolve({ lat: coords.latitude, lng: coords.longitude }),
        reject,
        { enableHighAccuracy: true, timeout: 20_000 },
      );
    }),
};
