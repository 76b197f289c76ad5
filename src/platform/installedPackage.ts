import { nativeBuildVersion } from 'expo-application';
import { requireOptionalNativeModule } from 'expo';

/** What the phone knows of the installed package, whatever script runs on it. */
export const installedPackage = {
  buildNumber: (): string | null => nativeBuildVersion,

  /** The configuration inside the package: a record, or its JSON text. */
  embeddedConfig: (): unknown =>
    requireOptionalNativeModule<{ manifest?: unknown }>('ExponentConstants')?.manifest ?? null,
};
