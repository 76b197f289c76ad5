/**
 * Whether this is the address of the demo shop on this machine, which a phone reaches over its cable with `adb
 * reverse`.
 */
exports.isDemoShop = (address) => /^http:\/\/(localhost|127\.0\.0\.1)(:\d+)?\/?$/.test(address);

/**
 * The address of the back office for phones. Throws without one, because nobody could sign in with such a
 * package.
 */
exports.backOfficeOfPhones = () => {
  const address = process.env.EXPO_PUBLIC_BACK_OFFICE_URL ?? '';
  if (!address.startsWith('https://') && !exports.isDemoShop(address))
    throw new Error(
      `EXPO_PUBLIC_BACK_OFFICE_URL has to be the back office's address, https://…, before anything is built for phones; it is "${address}". See "A real back office" in README.md.`,
    );
  return address;
};
