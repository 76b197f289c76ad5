/** A browser stands for a phone with the current package. */
export const installedPackage = {
  buildNumber: (): string | null => '19',
  embeddedConfig: (): unknown => null,
};
