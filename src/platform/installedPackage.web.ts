/** A browser has no package. Callers then use `buildConfig`. */
export const installedPackage = {
  buildNumber: (): string | null => null,
  embeddedConfig: (): unknown => null,
};
