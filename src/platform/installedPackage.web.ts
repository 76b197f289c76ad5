/** A browser has no package; the page's own configuration speaks for it. */
export const installedPackage = {
  buildNumber: (): string | null => null,
  embeddedConfig: (): unknown => null,
};
