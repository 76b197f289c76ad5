import { nativeBuildVersion } from 'expo-application';
import { requireOptionalNativeModule } from 'expo';
import { hasNativeModule } from './nativeLibrary';

/** Facts about the installed package itself, which stay the same when an update over the air is running. */
export const installedPackage = {
  buildNumber: (): string | null => (hasNativeModule('ExpoApplication') ? nativeBuildVersion : null),

  /** The configuration inside the package: a record, or its JSON text. */
  embeddedConfig: (): unknown =>
    requireOptionalNativeModule<{ manifest?: unknown }>('ExponentConstants')?.manifest ?? null,
};
