import { nativeBuildVersion } from 'expo-application';
import { requireOptionalNativeModule } from 'expo';
import { hasNativeModule } from './nativeLibrary';

/** What the phone knows of the installed package, whichever update over the air is running. */
export const installedPackage = {
  buildNumber: (): string | null => (hasNativeModule('ExpoApplication') ? nativeBuildVersion : null),

  /** The configuration inside the package: a record, or its JSON text. */
  embeddedConfig: (): unknown =>
    requireOptionalNativeModule<{ manifest?: unknown }>('ExponentConstants')?.manifest ?? null,
};
