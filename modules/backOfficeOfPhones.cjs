/** The demo shop on this machine, which a phone at its cable reaches by `adb reverse`. */
exports.isDemoShop = (address) => /^http:\/\/(localhost|127\.0\.0\.1)(:\d+)?\/?$/.test(address);

/** Whom phones ask. A package or script without an address would ask nobody, and find nobody to sign in at. */
exports.backOfficeOfPhones = () => {
  const address = process.env.EXPO_PUBLIC_BACK_OFFICE_URL ?? '';
  if (!address.startsWith('https://') && !exports.isDemoShop(address))
    throw new Error(
      `EXPO_PUBLIC_BACK_OFFICE_URL has to be the back office's address, https://…, before anything is built for phones; it is "${address}". See "A real back office" in README.md.`,
    );
  return address;
};
